import { z } from 'zod'
import { isOverLimit } from '@/both/bookingLimits'
import type { CalEvent } from '@/both/contract/calEvents'
import type { CollectionName } from '@/both/collectionNames'
import type { DocumentOf } from '@/both/documents'
import type { Stored } from '@/both/query'
import { isSame } from '@/both/sameness'
import { joinResults } from '@/both/workoutResults'
import { factsOf, lastChangeOf, newsSince, partsOf, type Fact, type News, type Seen } from '@/both/seen'
import { now } from '../time/clock'
import { beforeCommit, type Change } from '../store/store'
import { moment } from '@/both/contract/define'
import { presentCauser } from './causer'
import { Refused } from './refuse'

const flag = z.boolean().optional()
const number = z.number().optional()
const date = moment.optional()
const facts = z.object({
  ...{
    result: flag,
    done: flag,
    answers: flag,
    begun: flag,
    booked: number,
    taken: number,
    paid: flag,
    used: number,
  },
  ...{ plan: z.string().max(500).optional(), running: flag, paidUntil: date, bought: flag, ending: flag },
  ...{ series: date, version: date },
} satisfies Record<Fact, z.ZodType>)
/** As a call brings it. */
export const seenShape = z.object({
  collection: z.string().max(50) as unknown as z.ZodType<CollectionName>,
  _id: z.string().max(64),
  part: z.string().max(64).optional(),
  facts,
}) satisfies z.ZodType<Seen>

/** A session is moved on the agenda, and a result that is noted changes no plan. */
const isPlannedAnew = (before: CalEvent, after: CalEvent) => {
  const planOf = ({ day, date, workout }: CalEvent) => [day, date, joinResults(workout?.exercises ?? [], [])]
  return before.type !== 'liveSession' && !isSame(planOf(before), planOf(after))
}

type Replacing = {
  readonly [Name in CollectionName]?: (before: DocumentOf<Name>, after: DocumentOf<Name>) => boolean
}

/** What takes something from people though the document stays, or gives more than there is. */
const replacing: Replacing = {
  CalEvents: (before, after) =>
    before.formId !== after.formId || (!!before.completed && isPlannedAnew(before, after)),
  LiveSessions: ({ participants: before = [] }, { limit, participants: after = [] }) =>
    after.length > before.length && isOverLimit(limit, after.length),
  Clients({ subscriptionData: before }, { subscriptionData: after }) {
    if (after.archived && !before.archived) return true
    const isSameSubscription =
      !after.stripeSubscription || after.stripeSubscription === before.stripeSubscription
    return !!before.stripeSubscription && isSameSubscription && before.plan_id !== after.plan_id
  },
}

const isGone = (document?: Stored & { removed?: boolean }) => !document || !!document.removed

/** Of several dates that go at once, as those of a series do. */
function lastChangeOfSeries(changes: readonly Change[], collection: CollectionName) {
  const dates = changes.flatMap(({ before, after, ...other }) =>
    other.collection === collection && before && isGone(after) ? [before] : [],
  )
  return dates.length > 1 ? lastChangeOf(dates) : undefined
}

/** What has to be known for this change; nothing for edits, which take in what others have done. */
function factsFor(collection: CollectionName, { before, after }: Change, changes: readonly Change[]) {
  if (!before || isGone(before)) return undefined
  const seriesUpdatedAt = isGone(after) ? lastChangeOfSeries(changes, collection) : undefined
  const facts = factsOf(collection, { ...before, seriesUpdatedAt }, now())
  if (isGone(after)) return facts
  const { taken, result: _kept, ...left } = facts
  const isReplaced = replacing[collection] as ((before: Stored, after: Stored) => boolean) | undefined
  const others = taken === undefined ? left : { taken }
  return isReplaced?.(before, after!) ? { ...others, version: undefined } : undefined
}

const refuseWith = (news: News) => {
  throw new Refused('news', 'Mientras tanto ha cambiado algo que se perdería.', { news })
}

function factsForPart(collection: CollectionName, { before, after }: Change, _id: string) {
  const [part, isThere] = [before, after].map(version =>
    partsOf(collection, version).find(each => each._id === _id),
  )
  return isThere ? undefined : part?.facts
}

function refuseUnseen({ facts: seen, ...what }: Seen, changes: readonly Change[]) {
  const { collection, _id, part } = what
  const change = changes.find(
    ({ before, ...other }) => other.collection === collection && before?._id === _id,
  )
  const facts =
    change && (part ? factsForPart(collection, change, part) : factsFor(collection, change, changes))
  const fact = facts && newsSince(seen, facts)
  if (fact) refuseWith({ ...what, facts, fact })
}

// Whoever takes something away has to know what has come of it since. Older pages don't say what they had on show.
beforeCommit(changes => {
  for (const seen of presentCauser()?.seen ?? []) refuseUnseen(seen, changes)
})
