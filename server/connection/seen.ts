/**
 * Refuses a call that would delete or replace something that has changed since the user saw it. For example, a trainer
 * deletes a workout that the client has just completed. With every call, the page sends what it showed of the documents
 * (`src/both/seen.ts`). Before the commit, the server compares this with the stored documents. If the call is refused,
 * the page shows what has changed, and asks the user again.
 */
import { z } from 'zod'
import { isOverLimit } from '@/both/bookingLimits'
import type { CalEvent } from '@/both/contract/calEvents'
import type { CollectionName } from '@/both/collectionNames'
import type { DocumentOf } from '@/both/documents'
import type { Stored } from '@/both/query'
import { isSame } from '@/both/sameness'
import { joinResults } from '@/both/workoutResults'
import { factsOf, lastChangeOf, newsSince, partsOf, type Fact, type Seen } from '@/both/seen'
import { now } from '../time/clock'
import type { Change } from '../store/store'
import { moment } from '@/both/contract/define'
import { currentCaller } from '../rights/currentCaller'
import { refuse } from '../rights/refuse'

const flag = z.boolean().optional()
const number = z.number().optional()
const date = moment.optional()
const facts = z.object({
  result: flag,
  done: flag,
  answers: flag,
  begun: flag,
  booked: number,
  taken: number,
  paid: flag,
  used: number,
  plan: z.string().max(500).optional(),
  running: flag,
  paidUntil: date,
  bought: flag,
  ending: flag,
  series: date,
  version: date,
} satisfies Record<Fact, z.ZodType>)
/** What the page showed of one document. Pages send this with a call. */
export const seenShape = z.object({
  collection: z.string().max(50) as unknown as z.ZodType<CollectionName>,
  _id: z.string().max(64),
  part: z.string().max(64).optional(),
  facts,
}) satisfies z.ZodType<Seen>

/**
 * Whether an event was moved to another day, or its workout was changed. New results in the workout are ignored. Always
 * false for sessions, because their events are only copies of documents in `LiveSessions`.
 */
const isReplanned = (before: CalEvent, after: CalEvent) => {
  const planOf = ({ day, date, workout }: CalEvent) => [day, date, joinResults(workout?.exercises ?? [], [])]
  return before.type !== 'liveSession' && !isSame(planOf(before), planOf(after))
}

type Replacing = {
  readonly [Name in CollectionName]?: (before: DocumentOf<Name>, after: DocumentOf<Name>) => boolean
}

/**
 * For each collection, a function that returns whether an edit can do harm if the page showed outdated data. The user
 * then has to confirm the edit again. Such edits archive a client, for example, or add more participants than a session
 * has places.
 */
const replacing: Replacing = {
  CalEvents: (before, after) =>
    before.formId !== after.formId || (!!before.completed && isReplanned(before, after)),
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

/**
 * Returns the time of the latest change to the items that the transaction deletes. Undefined unless it deletes several
 * items, such as the sessions of a series.
 */
function lastChangeOfSeries(changes: readonly Change[], collection: CollectionName) {
  const dates = changes.flatMap(({ before, after, ...other }) =>
    other.collection === collection && before && isGone(after) ? [before] : [],
  )
  return dates.length > 1 ? lastChangeOf(dates) : undefined
}

/**
 * Returns what the user must have seen of the document before this change, such as the result of a workout (see
 * `Facts`). Undefined for normal edits, which are merged with the changes of others.
 */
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
  if (fact) refuse('news', { news: { ...what, facts, fact } })
}

/**
 * Refuses changes that would delete or replace something that the user has not seen. Pages of an older version of the
 * application do not send what they showed, so their calls are not checked.
 */
export function refuseUnseenChanges(changes: readonly Change[]) {
  for (const seen of currentCaller()?.seen ?? []) refuseUnseen(seen, changes)
}
