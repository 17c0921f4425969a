import type { HistoryFilter } from '@/both/contract/agendaItems'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../rights/caller'
import { definePublications } from '../../connection/publications'
import { isPermitted, professionalSide, teamOf } from '../../rights/rights'
import { daysAfter } from '../../time/plannedDays'
import { db } from '../../store/store'
import { atLocal, zoneOf } from '../../time/timeZones'

const isAnyOf = (field: string, answers: readonly string[] | undefined): Selector =>
  answers?.length ? { [field]: { $in: answers } } : {}

const matching = ({ clients, members, types, modes, actions, doneBy }: HistoryFilter = {}): Selector => ({
  ...isAnyOf('clientId', clients),
  ...isAnyOf('liveSession.owner', members),
  ...isAnyOf('liveSession.categorySession._id', types),
  ...isAnyOf('liveSession.sessionType', modes),
  ...isAnyOf('type', actions),
  ...(doneBy && { doneBy }),
})

/**
 * Selects the history entries that the caller may read. Callers who may not see the calendars of colleagues only get
 * the entries about their own sessions.
 */
const readableBy = (caller: Caller): Selector => {
  const ofTeam = { professionalId: teamOf(caller) }
  return isPermitted(caller, 'calendarCols')
    ? ofTeam
    : { ...ofTeam, 'liveSession.owner': professionalSide(caller)._id }
}

export const publications = definePublications({
  professionalActivityHistory(caller, { _limit, _filter, _sinceDate: since, _untilDate: until }) {
    const zone = zoneOf(caller.userId)
    const createdAt = {
      ...(since && { $gte: atLocal(since, 0, zone) }),
      ...(until && { $lt: atLocal(daysAfter(until, 1), 0, zone) }),
    }
    const wanted = {
      ...((since || until) && { createdAt }),
      $and: [readableBy(caller), matching(_filter)],
    }
    const entries = db.ActivityHistory.find(wanted, { sort: { createdAt: -1 } })
    return {
      ActivityHistory: entries.slice(0, _limit),
      counts: { profActivityHistoryAllCount: entries.length },
    }
  },
})
