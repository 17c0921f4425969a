import { computed, ref, shallowRef, watch } from 'vue'
import type { Client } from '@/both/contract/clients'
import { isSame } from '@/both/edits'
import { clientFilter, useSelectedClients, type Choice } from '@/areas/sharing'
import { Clients } from '@/collections'
import { callQuietly, subscribe } from '@/core/connection'
import { t } from '@/i18n'
import { memberWith } from '../calendars'

const list = (names: readonly string[]) => names.join(', ')

/** Describes clients who are chosen by tags or as "all but …". Empty if they are chosen by name. */
export const ruleText = ({ by, allBut, people, tags }: Choice) => {
  if (by === 'tags') return tags.length ? t('createEventFlow.WITHTAGS', { names: list(tags) }) : ''
  if (!allBut) return ''
  const names = list(people.map(({ name }) => name))
  return names ? t('createEventFlow.ALLBUT', { names }) : t('usersSelectorComponent.EVERYBODY')
}

/** Loads the profile pictures of the clients: a map from client id to image id. */
const usePictures = (ids: () => readonly string[]) => {
  const pictures = shallowRef(new Map<string, string | undefined>())
  watch(
    ids,
    async (wanted, before) => {
      if (!wanted.length || isSame(wanted, before)) return
      const found = await callQuietly('getParticipantsEvent', { clientsIds: [...wanted] }).catch(() => [])
      pictures.value = new Map(found.map(({ _id, imgId }) => [_id, imgId]))
    },
    { immediate: true },
  )
  return pictures
}

/**
 * Returns the chosen people, team members first, and their total number. `first` is the number of people before the
 * user loads more. Clients who are chosen by tags or as "all but …" come from the server, page by page.
 */
export const useChosen = (choice: () => { clients: Choice; members: readonly string[] }, first: number) => {
  const limit = ref(first)
  const { count } = useSelectedClients(() => choice().clients)
  const isNamed = ({ by, allBut }: Choice) => by === 'names' && !allBut
  const isByRule = () => {
    const { by, tags, allBut } = choice().clients
    return by === 'tags' ? tags.length > 0 : allBut
  }
  const source = subscribe('clientsAssigned', () => {
    if (!isByRule()) return
    const { by, people, tags, andOr } = choice().clients
    return by === 'tags'
      ? [limit.value, '', [...tags], andOr, clientFilter()]
      : [limit.value + people.length, '', null, null, clientFilter()]
  })
  const named = computed(() => {
    const { clients } = choice()
    return isNamed(clients) ? clients.people.slice(0, limit.value) : []
  })
  const pictures = usePictures(() => named.value.map(({ _id }) => _id))
  const clients = computed(() => {
    const { people } = choice().clients
    if (isNamed(choice().clients))
      return named.value.map(
        ({ _id, name }) => ({ _id, personalData: { name }, imgId: pictures.value.get(_id) }) as Client,
      )
    const spared = new Set(people.map(({ _id }) => _id))
    return source.find(Clients).filter(({ _id }) => !spared.has(_id))
  })
  return {
    limit,
    /** Undefined if the clients are chosen by name, because nothing has to be loaded. */
    source: computed(() => (isByRule() ? source : undefined)),
    found: count,
    people: computed(() => [...choice().members.flatMap(id => memberWith(id) ?? []), ...clients.value]),
    count: computed(() => choice().members.length + count.value),
  }
}
