import { runsOn } from './clientSubscription'
import type { CollectionName } from './collectionNames'
import type { Client } from './contract/clients'
import type { LiveSession } from './contract/liveSessions'
import type { DocumentOf } from './documents'
import { present } from './fields'
import { usedOf } from './sessionVouchers'

/** What somebody has to know of a document before taking it away, the gravest first. */
export interface Facts {
  /** The client has done it. */
  result?: boolean
  /** The same, where it stays and is planned anew. */
  done?: boolean
  answers?: boolean
  /** Whoever has a place in it pays for it. */
  begun?: boolean
  /** So many lose their place with it. */
  booked?: number
  /** So many take part in it: there may be no place for more. */
  taken?: number
  paid?: boolean
  /** So many sessions of a pack. */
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

/** What was on show of a document when somebody decided about it. */
export interface Seen {
  collection: CollectionName
  _id: string
  /** Of one of its parts alone: see `partsOf`. */
  part?: string
  facts: Facts
}

/** What has come since, and how everything stands now. */
export interface News extends Seen {
  fact: Fact
}

/** A call names few documents that it could take away. */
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
    // Some lists hold a name and a face alone.
    if (plan === undefined) return {}
    return {
      plan,
      running: runsOn(subscriptionData),
      paidUntil,
      bought: !!unreadPurchases,
      ending: !!cancel_at_period_end,
    }
  },
}

type Dated = Partial<Pick<LiveSession, '_id' | 'updatedAt' | 'seriesUpdatedAt' | 'participantsLog'>>
const versionOf = ({ updatedAt, seriesUpdatedAt }: Dated): Facts =>
  present({ series: seriesUpdatedAt, version: updatedAt })

/** When somebody has last changed one of these dates, or got a place there. */
export const lastChangeOf = (dates: readonly Dated[]) =>
  dates
    .flatMap(({ updatedAt, participantsLog = [] }) => [
      updatedAt,
      ...participantsLog.map(({ canceled, bookedDate }) => (canceled ? undefined : bookedDate)),
    ])
    .reduce<Date>((last, date) => (date && date > last ? date : last), NEVER)

/** The same on both sides: as the page has it on show, and as it is stored. */
export const factsOf = (collection: CollectionName, document: object, now: Date): Facts => {
  // Calls about what waits for approval name the version that was read.
  if (collection === 'ItemsToValidate') return {}
  const tell = telling[collection] as ((document: object, now: Date) => Facts) | undefined
  return { ...tell?.(document, now), ...versionOf(document) }
}

export interface Part {
  _id: string
  name?: string
  facts: Facts
}
/** What people delete by itself though it stands in a client's document: food plans, and packs of sessions. */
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

/** What has come since. What the page does not know of a document is no news. */
export const newsSince = (seen: Facts, now: Facts) =>
  (Object.keys(now) as Fact[]).find(fact => isNews(seen[fact], now[fact]))
