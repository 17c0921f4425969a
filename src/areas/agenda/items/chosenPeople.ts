import { fullName } from '@/both/people'
import type { Choice } from '@/areas/sharing'
import { t } from '@/i18n'
import { memberWith } from '../calendars'

const list = (names: readonly string[]) => names.join(', ')

const NAMED = 8
/** Of many people the first by name, and how many more there are. */
const listInShort = (names: readonly string[]) => {
  const sorted = names.toSorted((one, other) => one.localeCompare(other))
  if (sorted.length <= NAMED + 1) return list(sorted)
  const rest = t('modals.multipleUnAssign.ANDMORE', { count: sorted.length - NAMED })
  return `${list(sorted.slice(0, NAMED))} ${rest}`
}

/** Says which clients were chosen; nothing for nobody. */
export const clientsText = ({ by, allBut, people, tags }: Choice) => {
  const names = listInShort(people.map(({ name }) => name))
  if (by === 'tags') return tags.length ? t('createEventFlow.WITHTAGS', { names: list(tags) }) : ''
  if (!allBut) return names
  return names ? t('createEventFlow.ALLBUT', { names }) : t('usersSelectorComponent.EVERYBODY')
}

export const membersText = (ids: readonly string[]) =>
  list(
    ids.flatMap(id => {
      const member = memberWith(id)
      return member ? fullName(member) : []
    }),
  )
