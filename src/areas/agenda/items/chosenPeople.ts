import { computed, ref, shallowRef, watch } from 'vue'
import type { Client } from '@/both/contract/clients'
import { isSame } from '@/both/edits'
import { clientFilter, useSelectedClients, type PeopleSelection } from '@/areas/sharing'
import { Clients } from '@/collections'
import { callQuietly, subscribe } from '@/core/connection'
import { t } from '@/i18n'
import { memberWith } from '../calendars'

const joinNames = (names: readonly string[]) => names.join(', ')

/** Describes clients who are chosen by tags or as "all but …". Empty if the clients are chosen by name. */
export const ruleText = ({ by, allBut, people, tags }: PeopleSelection) => {
  if (by === 'tags') return tags.length ? t('createEventFlow.WITHTAGS', { names: joinNames(tags) }) : ''
  if (!allBut) return ''
  const names = joinNames(people.map(({ name }) => name))
  return names ? t('createEventFlow.ALLBUT', { names }) : t('usersSelectorComponent.EVERYBODY')
}

/** Loads the profile pictures and the tags of the clients: a map from client id to these fields. */
const useDetails = (ids: () => readonly string[]) => {
  const details = shallowRef(new Map<string, Pick<Client, 'imgId' | 'tags'>>())
  watch(
    ids,
    async (newIds, oldIds) => {
      if (!newIds.length || isSame(newIds, oldIds)) return
      const loadedClients = await callQuietly('getParticipantsEvent', { clientsIds: [...newIds] }).catch(
        () => [],
      )
      details.value = new Map(loadedClients.map(({ _id, imgId, tags }) => [_id, { imgId, tags }]))
    },
    { immediate: true },
  )
  return details
}

/**
 * Returns the chosen people, team members first, and their number. Shows `firstLimit` people until the user loads more.
 * Clients who are chosen by tags or as "all but …" are loaded from the server.
 */
export const useChosenPeople = (
  choice: () => { clients: PeopleSelection; members: readonly string[] },
  firstLimit: number,
) => {
  const limit = ref(firstLimit)
  const { count } = useSelectedClients(() => choice().clients)
  const isByName = ({ by, allBut }: PeopleSelection) => by === 'names' && !allBut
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
  const namedClients = computed(() => {
    const { clients } = choice()
    return isByName(clients) ? clients.people.slice(0, limit.value) : []
  })
  const details = useDetails(() => namedClients.value.map(({ _id }) => _id))
  const clients = computed(() => {
    const { people } = choice().clients
    if (isByName(choice().clients))
      return namedClients.value.map(
        ({ _id, name }) => ({ _id, personalData: { name }, ...details.value.get(_id) }) as Client,
      )
    const excludedIds = new Set(people.map(({ _id }) => _id))
    return source.find(Clients).filter(({ _id }) => !excludedIds.has(_id))
  })
  return {
    limit,
    /** The subscription that loads the clients. Undefined if the clients are chosen by name. */
    source: computed(() => (isByRule() ? source : undefined)),
    total: count,
    people: computed(() => [...choice().members.flatMap(id => memberWith(id) ?? []), ...clients.value]),
    count: computed(() => choice().members.length + count.value),
  }
}
