import { AsyncLocalStorage } from 'node:async_hooks'
import type { Professional } from '@/both/contract/core'
import type { Asker } from '../store/serverTables'
import { db } from '../store/store'
import { useAskers } from '../work/dueWork'
import { Caller } from './caller'
import { hasLeftTeam } from './signIns'

const causer = new AsyncLocalStorage<Caller | undefined>()

/** What happens in here, mails included, is this caller's doing, also after it has waited. */
export const causedBy = <T>(caller: Caller | undefined, work: () => T): T => causer.run(caller, work)

/** Nobody causes what falls due by itself. */
export const presentCauser = () => causer.getStore()

const isThere = (userId: string) => !!db.Users.findOne(userId) && !hasLeftTeam(userId)

/** Somebody who need not be connected or, once that person is gone, the team's owner. */
export function inPlaceOf({ userId, teamId }: Asker) {
  const isGone = !!userId && !isThere(userId)
  const actor = isGone && teamId ? db.Professionals.findOne(teamId)?.userId : userId
  return new Caller({ userId: actor, network: '', enter: () => undefined, leave: () => undefined })
}

/** Somebody of a team, in the same way. */
export const inPlaceOfMember = ({ _id, userId, subscriptionData }: Professional) =>
  inPlaceOf({ userId, teamId: subscriptionData?.teamProfessional ?? _id })

useAskers({
  present: () => {
    const { userId, teamId } = presentCauser() ?? {}
    return presentCauser() && { userId, teamId }
  },
  actAs: (asker, work) => causedBy(asker && inPlaceOf(asker), work),
})
