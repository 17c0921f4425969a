import { computed, shallowRef } from 'vue'
import type { AgendaKind } from '@/both/agendaKinds'
import type { SessionFilter } from '@/both/contract/agenda'
import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import { present } from '@/both/fields'
import type { Selector } from '@/both/selector/types'
import { sessionSelector } from '@/both/sessionSelector'

/** What people tick about sessions. A question without a tick asks for nothing. */
export interface SessionAnswers {
  modes: ('presential' | 'online')[]
  /** "session" for a video of the library, "live" for a link. */
  sources: ('session' | 'live')[]
  bookable: ('reservable' | 'no-reservable' | 'tags')[]
  /** The ids of the tags whose clients can book. */
  tags: string[]
  vouchers: boolean[]
  /** Whether there are places left. */
  space: boolean[]
  types: SessionTypeCopy[]
}
export const noAnswers = (): SessionAnswers => ({
  modes: [],
  sources: [],
  bookable: [],
  tags: [],
  vouchers: [],
  space: [],
  types: [],
})

export const asksForTags = ({ bookable }: SessionAnswers) => bookable.includes('tags')
export const asksForBookings = ({ bookable }: SessionAnswers) =>
  bookable.includes('tags') || bookable.includes('reservable')

/** Both answers together are none. */
const only = (answers: readonly boolean[]) => (answers.length === 1 ? answers[0] : undefined)

/** The answers as the server takes them. Those to questions that are not asked any more do not count. */
export const sessionFilterOf = (answers: SessionAnswers): Omit<SessionFilter, 'colabs'> => {
  const { modes, sources, bookable, tags, vouchers, space, types } = answers
  const ticked = [...modes, ...(modes.includes('online') ? sources : []), ...bookable]
  return present({
    ...(Object.fromEntries(
      ticked.flatMap(name => (name === 'tags' ? [] : [[name, true]])),
    ) as Partial<SessionFilter>),
    tags: asksForTags(answers) ? tags : undefined,
    usevoucher: asksForBookings(answers) ? only(vouchers) : undefined,
    hasSpace: asksForBookings(answers) ? only(space) : undefined,
    categorySession: types.length ? types.map(({ _id }) => _id) : undefined,
  })
}

export interface AgendaFilter extends SessionAnswers {
  kinds: AgendaKind[]
}
export const noFilter = (): AgendaFilter => ({ kinds: [], ...noAnswers() })

/** In force on the agenda. */
export const agendaFilter = shallowRef(noFilter())
export const useFilter = computed(() => Object.values(agendaFilter.value).some(chosen => chosen.length))

/** Which documents of one kind the agenda shows. */
export const selectorOf = (filter: AgendaFilter, kind: AgendaKind): Selector => {
  if (filter.kinds.length && !filter.kinds.includes(kind)) return { _id: { $in: [] } }
  if (kind === 'liveSession') return sessionSelector(sessionFilterOf(filter))
  const { modes } = filter
  return kind === 'calEventProf' ? sessionSelector(sessionFilterOf({ ...noAnswers(), modes })) : {}
}
