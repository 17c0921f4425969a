import { computed } from 'vue'
import { countOf, type Choice } from '@/areas/sharing'
import { Tags } from '@/collections'
import { subscribe } from '@/core/connection'

/** The clients of a session or a reminder, as the server takes them: it finds also those whom no list has shown. */
export const sentParticipants = ({ by, people, allBut, tags }: Choice) =>
  by === 'tags'
    ? { participants: [], clientsTag: Tags.find({ name: { $in: tags } }).map(({ _id }) => _id) }
    : { participants: people.map(({ _id }) => _id), inverseSearch: allBut }

/** Lists choose tags by their names. */
export const BY_NAME = { tagsNames: true, orderBy: 'personalData.name', order: 1 } as const

/** How many clients there are, and how many of them are chosen. */
export const useCounts = (choice: () => Choice) => {
  const everybody = subscribe('clientsAssigned', () => [1, '', null, null, BY_NAME])
  const tagged = subscribe('clientsAssigned', () => {
    const { by, tags } = choice()
    return by === 'tags' && tags.length ? [1, '', [...tags], 'or', BY_NAME] : undefined
  })
  const all = computed(() => everybody.count('clientsAllCount'))
  const withTags = computed(() => (choice().tags.length ? tagged.count('clientsAllCount') : 0))
  return { all, count: computed(() => countOf(choice(), all.value, withTags.value)) }
}
