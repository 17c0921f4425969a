import { computed, shallowRef } from 'vue'
import type { AgendaKind } from '@/both/agendaKinds'
import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import type { Selector } from '@/both/selector/types'

/** What of the calendars is shown. A question without a tick asks for nothing. */
export interface AgendaFilter {
  kinds: AgendaKind[]
  modes: ('face2face' | 'online')[]
  /** Of sessions: "session" for a video of the library, "live" for a link. */
  sources: ('session' | 'live')[]
  bookable: ('reservable' | 'no-reservable' | 'tags')[]
  /** The ids of the tags whose clients can book. */
  tags: string[]
  vouchers: boolean[]
  types: SessionTypeCopy[]
}
export const noFilter = (): AgendaFilter => ({
  kinds: [],
  modes: [],
  sources: [],
  bookable: [],
  tags: [],
  vouchers: [],
  types: [],
})

/** In force on the agenda. */
export const agendaFilter = shallowRef(noFilter())
export const useFilter = computed(() => Object.values(agendaFilter.value).some(chosen => chosen.length))

const BOOKABLE: Record<AgendaFilter['bookable'][number], Selector> = {
  reservable: { public: true },
  'no-reservable': { public: { $ne: true } },
  tags: { public: true },
}
const NOTHING: Selector = { _id: { $in: [] } }
const isOneOf = (path: string, values: readonly unknown[]): Selector[] =>
  values.length ? [{ [path]: { $in: values } }] : []

const bookableAs = ({ bookable, tags }: AgendaFilter): Selector[] => {
  const ways = bookable.map(way =>
    way === 'tags' ? { ...BOOKABLE.tags, tags: { $in: tags } } : BOOKABLE[way],
  )
  return ways.length ? [{ $or: ways }] : []
}

const sessions = (filter: AgendaFilter): Selector[] => [
  ...isOneOf('sessionType', filter.modes),
  ...isOneOf('source', filter.sources),
  ...bookableAs(filter),
  ...(filter.vouchers.length === 1 ? [{ useVoucher: filter.vouchers[0] ? true : { $ne: true } }] : []),
  ...isOneOf(
    'categorySession._id',
    filter.types.map(({ _id }) => _id),
  ),
]

/** Which documents of one kind are shown. */
export const selectorOf = (filter: AgendaFilter, kind: AgendaKind): Selector => {
  if (filter.kinds.length && !filter.kinds.includes(kind)) return NOTHING
  const asked = kind === 'liveSession' ? sessions(filter) : []
  if (kind === 'calEventProf') asked.push(...isOneOf('sessionType', filter.modes))
  return asked.length ? { $and: asked } : {}
}
