/**
 * The filter of sessions, as the user's answers to several questions. `sessionFilterOf` converts the answers to the
 * filter that the server expects. Used by the agenda and the list of sessions.
 */
import { computed, shallowRef } from 'vue'
import type { AgendaKind } from '@/both/agendaKinds'
import type { SessionFilter } from '@/both/contract/agenda'
import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import { removeUndefined } from '@/both/fields'
import type { Selector } from '@/both/selector/types'
import { sessionSelector } from '@/both/sessionSelector'

/** The answers to the questions of the filter. An empty list does not filter. */
export interface SessionAnswers {
  modes: ('presential' | 'online')[]
  /** The source of online sessions. "session": a video of the library. "live": a link. */
  sources: ('session' | 'live')[]
  bookable: ('reservable' | 'no-reservable' | 'tags')[]
  /** Ids of tags. Shows only sessions that clients with these tags can book. */
  tags: string[]
  vouchers: boolean[]
  /** true: sessions with free places. false: full sessions. */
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

/** Whether the filter form asks for tags. */
export const asksForTags = ({ bookable }: SessionAnswers) => bookable.includes('tags')
/** Whether the filter form asks about vouchers and free places. */
export const asksForBookings = ({ bookable }: SessionAnswers) =>
  bookable.includes('tags') || bookable.includes('reservable')

/**
 * Returns the answer if the user has chosen exactly one. Otherwise undefined: choosing both yes and no does not filter.
 */
const singleAnswer = (answers: readonly boolean[]) => (answers.length === 1 ? answers[0] : undefined)

/**
 * Converts the answers to the filter that the server expects. Ignores answers to questions that are no longer visible.
 */
export const sessionFilterOf = (answers: SessionAnswers): Omit<SessionFilter, 'colabs'> => {
  const { modes, sources, bookable, tags, vouchers, space, types } = answers
  const chosenNames = [...modes, ...(modes.includes('online') ? sources : []), ...bookable]
  return removeUndefined({
    ...(Object.fromEntries(
      chosenNames.flatMap(name => (name === 'tags' ? [] : [[name, true]])),
    ) as Partial<SessionFilter>),
    tags: asksForTags(answers) ? tags : undefined,
    usevoucher: asksForBookings(answers) ? singleAnswer(vouchers) : undefined,
    hasSpace: asksForBookings(answers) ? singleAnswer(space) : undefined,
    categorySession: types.length ? types.map(({ _id }) => _id) : undefined,
  })
}

export interface AgendaFilter extends SessionAnswers {
  kinds: AgendaKind[]
}
export const noFilter = (): AgendaFilter => ({ kinds: [], ...noAnswers() })

export const agendaFilter = shallowRef(noFilter())
/** Whether the filter of the agenda hides anything. */
export const useFilter = computed(() => Object.values(agendaFilter.value).some(chosen => chosen.length))

/** Returns the query for the items of one kind that pass the filter. */
export const selectorOf = (filter: AgendaFilter, kind: AgendaKind): Selector => {
  if (filter.kinds.length && !filter.kinds.includes(kind)) return { _id: { $in: [] } }
  if (kind === 'liveSession') return sessionSelector(sessionFilterOf(filter))
  const { modes } = filter
  return kind === 'calEventProf' ? sessionSelector(sessionFilterOf({ ...noAnswers(), modes })) : {}
}
