/**
 * Protects users from deleting something that has changed since they saw it. For example, a client may have completed
 * the workout that the trainer is about to delete. With each call, the page sends what the user saw of the documents
 * (`Seen`). The server compares this with the stored documents in `server/connection/seen.ts`. If something important
 * has changed, it refuses the call with `News`, and the page asks the user again.
 */
import { endOfPaidPeriod, willRenew } from './clientSubscription'
import type { CollectionName } from './collectionNames'
import type { Client } from './contract/clients'
import type { LiveSession } from './contract/liveSessions'
import type { DocumentOf } from './documents'
import { removeUndefined } from './fields'
import { usedOf } from './sessionVouchers'

/**
 * What a user must know about a document before deleting or changing it. Each fact has a text in `kit.news`. Only the
 * first fact that has changed is shown, so the most important facts come first.
 */
export interface Facts {
  /** The client has completed the task, and its result would be deleted. */
  result?: boolean
  /** The client has completed the task, and the user is changing its day or content. The result of the client stays. */
  done?: boolean
  /** The client has answered the form. */
  answers?: boolean
  /** The session has begun, so that its participants have to pay for it. */
  begun?: boolean
  /** The number of participants, who lose their place if the session is deleted. */
  booked?: number
  /** The number of participants. If it has grown, there may be no place for the clients whom the user is adding. */
  taken?: number
  paid?: boolean
  /** The number of used sessions of a voucher. */
  used?: number
  /** The name of the plan to which the client has subscribed. */
  plan?: string
  /** The subscription to the plan will be renewed. */
  running?: boolean
  paidUntil?: Date
  /** The client has bought something that the team has not acknowledged yet. */
  bought?: boolean
  /** The subscription to the plan was canceled. */
  ending?: boolean
  /** When any item of the same series was last changed or booked. */
  series?: Date
  /** When the document was last changed. */
  version?: Date
}
export type Fact = keyof Facts

/** What the page showed about a document when the user decided to delete or change it. */
export interface Seen {
  collection: CollectionName
  _id: string
  /** The id of a part, if only this part of the document is deleted or changed: see `partsOf`. */
  part?: string
  facts: Facts
}

/** A change of a document since the user saw it. `fact` is the name of the field in `facts` that has changed. */
export interface News extends Seen {
  fact: Fact
}

/** The maximum number of documents that a call describes in its list `seen`. */
export const MOST_SEEN = 20

const NEVER = new Date(0)
type FactReaders = { readonly [Name in CollectionName]?: (document: DocumentOf<Name>, now: Date) => Facts }

const factReaders: FactReaders = {
  CalEvents: ({ type, completed }) =>
    type === 'programForm' ? { answers: completed } : { result: completed, done: completed },
  LiveSessions({ date, participants }, now) {
    const places = participants?.length
    return { begun: date <= now, booked: places, taken: places }
  },
  Receipts: ({ state }) => ({ paid: state === 'payed' }),
  Clients({ subscriptionData }) {
    const { plan_name: plan, cancel_at_period_end, unreadPurchases } = subscriptionData
    // `plan` is undefined if the page has loaded only the name and photo of the client.
    if (plan === undefined) return {}
    return {
      plan,
      running: willRenew(subscriptionData),
      paidUntil: endOfPaidPeriod(subscriptionData) ?? NEVER,
      bought: !!unreadPurchases,
      ending: !!cancel_at_period_end,
    }
  },
}

type Dated = Partial<Pick<LiveSession, '_id' | 'updatedAt' | 'seriesUpdatedAt' | 'participantsLog'>>
const versionOf = ({ updatedAt, seriesUpdatedAt }: Dated): Facts =>
  removeUndefined({ series: seriesUpdatedAt, version: updatedAt })

/** Returns the time of the last change or booking of any of the sessions. */
export const lastChangeOf = (dates: readonly Dated[]) =>
  dates
    .flatMap(({ updatedAt, participantsLog = [] }) => [
      updatedAt,
      ...participantsLog.map(({ canceled, bookedDate }) => (canceled ? undefined : bookedDate)),
    ])
    .reduce<Date>((last, date) => (date && date > last ? date : last), NEVER)

/**
 * Returns the facts about a document. The page calls this function with the document that it shows, the server with the
 * stored document.
 */
export const factsOf = (collection: CollectionName, document: object, now: Date): Facts => {
  // Items that wait for approval need no facts: calls that change them have the argument `versionRead` instead.
  if (collection === 'ItemsToValidate') return {}
  const readFacts = factReaders[collection] as ((document: object, now: Date) => Facts) | undefined
  return { ...readFacts?.(document, now), ...versionOf(document) }
}

export interface Part {
  _id: string
  name?: string
  facts: Facts
}
/** Returns the parts of a client's document that can be deleted separately: nutrition plans and vouchers. */
export const partsOf = (collection: CollectionName, document?: object): Part[] => {
  if (collection !== 'Clients' || !document) return []
  const { nutrition, subscriptionData } = document as Partial<Client>
  const plans = nutrition?.plan ?? []
  const vouchers = subscriptionData?.sessionVouchers ?? []
  return [
    ...plans.map(plan => ({ _id: plan._id, name: plan.name, facts: versionOf(plan) })),
    ...vouchers.map(voucher => ({
      _id: voucher.id,
      name: voucher.name,
      facts: { used: usedOf(voucher), ...versionOf(voucher) },
    })),
  ]
}

const isNews = (before: unknown, now: unknown) => {
  if (before === undefined || now === undefined) return false
  if (typeof now === 'boolean') return now && !before
  const canGrow = now instanceof Date || typeof now === 'number'
  return canGrow ? now > (before as typeof now) : now !== before
}

/**
 * Returns the first fact that has changed since the user saw the document. Ignores facts that the page did not have,
 * facts that are no longer true, and numbers that are now smaller.
 */
export const newsSince = (seen: Facts, now: Facts) =>
  (Object.keys(now) as Fact[]).find(fact => isNews(seen[fact], now[fact]))
