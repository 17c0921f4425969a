import { willRenew } from './clientSubscription'
import type { CollectionName } from './collectionNames'
import type { Client } from './contract/clients'
import type { LiveSession } from './contract/liveSessions'
import type { DocumentOf } from './documents'
import { removeUndefined } from './fields'
import { usedOf } from './sessionVouchers'

/** What a user must know about a document before deleting it. The most important facts come first. */
export interface Facts {
  /** The client has completed it. */
  result?: boolean
  /** The same, if the document is not deleted, but planned again. */
  done?: boolean
  answers?: boolean
  /** The session has begun, so its participants pay for it. */
  begun?: boolean
  /** The number of clients who would lose their place. */
  booked?: number
  /** The number of participants. There may be no free place. */
  taken?: number
  paid?: boolean
  /** The number of used sessions of a voucher. */
  used?: number
  plan?: string
  running?: boolean
  paidUntil?: Date
  bought?: boolean
  ending?: boolean
  /** When any date of its series was last changed or booked. */
  series?: Date
  /** When it was last changed. */
  version?: Date
}
export type Fact = keyof Facts

/** The state of a document that the user saw when making a decision about it. */
export interface Seen {
  collection: CollectionName
  _id: string
  /** The id of a part, if the decision is only about this part: see `partsOf`. */
  part?: string
  facts: Facts
}

/** A fact that has changed since then, with all current facts. */
export interface News extends Seen {
  fact: Fact
}

/** The maximum number of documents whose state a call can contain. */
export const MOST_SEEN = 20

const NEVER = new Date(0)
type Telling = { readonly [Name in CollectionName]?: (document: DocumentOf<Name>, now: Date) => Facts }

const telling: Telling = {
  CalEvents: ({ type, completed }) =>
    type === 'programForm' ? { answers: completed } : { result: completed, done: completed },
  LiveSessions({ date, participants }, now) {
    const places = participants?.length
    return { begun: date <= now, booked: places, taken: places }
  },
  Receipts: ({ state }) => ({ paid: state === 'payed' }),
  Clients({ subscriptionData }) {
    const { plan_name: plan, current_period_end: paidUntil = NEVER } = subscriptionData
    const { cancel_at_period_end, unreadPurchases } = subscriptionData
    // Some lists contain only the names and photos of clients.
    if (plan === undefined) return {}
    return {
      plan,
      running: willRenew(subscriptionData),
      paidUntil,
      bought: !!unreadPurchases,
      ending: !!cancel_at_period_end,
    }
  },
}

type Dated = Partial<Pick<LiveSession, '_id' | 'updatedAt' | 'seriesUpdatedAt' | 'participantsLog'>>
const versionOf = ({ updatedAt, seriesUpdatedAt }: Dated): Facts =>
  removeUndefined({ series: seriesUpdatedAt, version: updatedAt })

/** Returns the last time that one of these sessions was changed or booked. */
export const lastChangeOf = (dates: readonly Dated[]) =>
  dates
    .flatMap(({ updatedAt, participantsLog = [] }) => [
      updatedAt,
      ...participantsLog.map(({ canceled, bookedDate }) => (canceled ? undefined : bookedDate)),
    ])
    .reduce<Date>((last, date) => (date && date > last ? date : last), NEVER)

/** Returns the facts about a document. The page uses it for what the user sees, the server for what is stored. */
export const factsOf = (collection: CollectionName, document: object, now: Date): Facts => {
  // Calls about these items already contain the version that the user has read.
  if (collection === 'ItemsToValidate') return {}
  const tell = telling[collection] as ((document: object, now: Date) => Facts) | undefined
  return { ...tell?.(document, now), ...versionOf(document) }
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
  const packs = subscriptionData?.sessionVouchers ?? []
  return [
    ...plans.map(plan => ({ _id: plan._id, name: plan.name, facts: versionOf(plan) })),
    ...packs.map(pack => ({
      _id: pack.id,
      name: pack.name,
      facts: { used: usedOf(pack), ...versionOf(pack) },
    })),
  ]
}

const isNews = (before: unknown, now: unknown) => {
  if (before === undefined || now === undefined) return false
  if (typeof now === 'boolean') return now && !before
  const grows = now instanceof Date || typeof now === 'number'
  return grows ? now > (before as typeof now) : now !== before
}

/** Returns the first fact that has changed since then. Facts that the page did not know are ignored. */
export const newsSince = (seen: Facts, now: Facts) =>
  (Object.keys(now) as Fact[]).find(fact => isNews(seen[fact], now[fact]))
