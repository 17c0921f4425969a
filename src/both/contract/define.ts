/**
 * The functions with which the other files of this folder declare the methods that a page can call, and the
 * publications to which it can subscribe. A declaration says who may call, how often, and with which arguments.
 * The server checks every call against its declaration before the method runs. The page only uses the types that follow
 * from the declarations. Every text, list and date in an argument has a limit, which `limits.test.ts` checks.
 */
import { z } from 'zod'
import { FIRST_DAY, FIRST_MOMENT, isWithin, LAST_DAY, LAST_MOMENT, type Bounds } from '../bounds'
import type { CollectionName } from '../collectionNames'
import type { Permission } from '../permissions'
import { isTooLong } from '../sizes'

/**
 * The users who may call a method, or subscribe to a publication. `anyone` includes visitors, `team` is the owner and
 * the collaborators, and a permission stands for the team members who have it. The server checks this before it reads
 * the arguments. The method itself checks whether the caller may use the documents that the arguments name.
 * A publication to which pages subscribe before the sign-in has to allow `anyone`, even if it sends nothing to
 * visitors.
 */
export type Who = 'anyone' | 'signedIn' | 'client' | 'team' | 'owner' | Permission
/** With a list, users may call if at least one of its entries applies to them. */
type Allowed = Who | readonly Who[]

/**
 * A rate limit: the number of calls that are possible at once (`atOnce`), and then the seconds until one more call is
 * possible (`every`).
 */
export interface RateLimit {
  atOnce: number
  every: number
}

/**
 * The rate limits of an account, by the kind of call. Visitors and accounts with an unconfirmed email address share the
 * limits of their network. The limits are high enough for forty people who sign up and pay in a gym on the same
 * evening, even if they have to repeat steps.
 */
export const LIMITS = {
  /** Calls that pages make automatically. After an outage, all pages of a gym connect again at the same time. */
  pageLoads: { atOnce: 5000, every: 0.05 },
  /** Sign-ins. They have their own limit, so that users can still sign in when other limits are reached. */
  signIns: { atOnce: 1000, every: 1 },
  /** Sign-ups, and look-ups by an email address or a name. */
  lookups: { atOnce: 800, every: 5 },
  /** Purchases, and calls with a code, such as a coupon, that is short enough to be guessed. */
  guessable: { atOnce: 400, every: 30 },
  /** Data that visitors send step by step while they sign up or buy. */
  formSteps: { atOnce: 1000, every: 4 },
  /** For each sender: mails with a link that opens an account, and mails that users write. */
  sentMails: { atOnce: 200, every: 30 },
  /** For each recipient: mails with a link that opens an account. */
  accessMails: { atOnce: 10, every: 360 },
  /**
   * For each recipient: mails with a link for a new password. They have their own limit, so that the mails for a
   * sign-up still arrive when this limit is reached.
   */
  passwordMails: { atOnce: 10, every: 360 },
  /**
   * The megabytes that visitors and unconfirmed accounts may store. Enough for forty people who each send a set of
   * photos.
   */
  storage: { atOnce: 2000, every: 60 },
} as const satisfies Record<string, RateLimit>
export type Limit = keyof typeof LIMITS

/**
 * Lower limits for a single page of a visitor, so that one page cannot use up the limit of its network. They are high
 * enough for forty people who sign up on the same tablet in a gym.
 */
export const PAGE_LIMITS: { readonly [L in Limit]?: RateLimit } = {
  pageLoads: { atOnce: 500, every: 0.5 },
  signIns: { atOnce: 50, every: 10 },
  lookups: { atOnce: 400, every: 10 },
  guessable: { atOnce: 200, every: 60 },
  formSteps: { atOnce: 500, every: 8 },
  sentMails: { atOnce: 100, every: 60 },
}
interface Limited {
  who: Allowed
  limit: Limit
}

/** Sets who may call, and with which limit of `LIMITS`. Every method and publication for visitors needs a limit. */
export const limited = (limit: Limit, who: Allowed): Limited => ({ who, limit })
type Admitted = Exclude<Who, 'anyone'> | readonly Exclude<Who, 'anyone'>[] | Limited
const admitted = (admitted: Admitted): { who: Allowed; limit?: Limit } =>
  typeof admitted === 'object' && 'limit' in admitted ? admitted : { who: admitted }

const tuple = <A extends readonly z.ZodType[]>(args: A) =>
  z.tuple(args as unknown as [z.ZodType]) as unknown as z.ZodTuple<[...A], null>

/** Declares a method: who may call it, its arguments in their order, and its result. */
export const method = <const A extends readonly z.ZodType[], R extends z.ZodType>(
  who: Admitted,
  args: A,
  result: R,
) => ({ ...admitted(who), args: tuple(args), result })

/**
 * Declares a publication, which sends documents and later their changes: who may subscribe, the arguments in their
 * order, the collections whose documents it sends, and the names of the numbers that it sends, such as totals.
 */
export const publication = <
  const A extends readonly z.ZodType[],
  const C extends readonly CollectionName[],
  const N extends readonly string[] = [],
>(
  who: Admitted,
  args: A,
  collections: C,
  counts: N = [] as unknown as N,
) => ({ ...admitted(who), args: tuple(args), collections, counts })

/** The declared fields of a document, without the index signature that `looseObject` adds for all other fields. */
export type Known<T> = T extends Date | string | number | boolean | null | undefined
  ? T
  : T extends readonly (infer E)[]
    ? Known<E>[]
    : T extends object
      ? { [K in keyof T as IndexSignature<T, K>]: Known<T[K]> }
      : T
/**
 * Returns the key `K`, or `never` for the index signature of a type that also has declared fields. Types without
 * declared fields, such as `Record<string, number>`, keep their index signature.
 */
type IndexSignature<T, K extends keyof T> = string extends K ? (Named<T> extends never ? K : never) : K
type Named<T> = keyof { [K in keyof T as string extends K ? never : K]: 1 }
/** The type of the values that a schema describes, reduced to the declared fields. */
export type Shape<S extends z.ZodType> = Known<z.infer<S>>

/** A text in an argument. Every text needs a maximum length. */
export const text = (longest = 10_000) => z.string().max(longest)
/** A number that is stored as text. */
export const numericText = (bounds: Bounds) => text(20).refine(isWithin(bounds))
/** An id in a stored document or in a result. For ids in arguments see `idOf`. */
export const id = z.string().min(1).max(64)
/**
 * An id in the arguments that gives no access to a document, and so needs no check. For example, the copy of a document
 * contains the id of the original document.
 */
export const referenceId = text(200).meta({ isMentioned: true })
/**
 * The id of a document in the arguments. Tests call every method with ids that the caller may not use, and expect the
 * server to refuse the call.
 */
export const idOf = (collection: CollectionName) => id.meta({ collection })
/** For arguments that contain a copy of a document: the id of the original, which may already be deleted. */
export const copiedFrom = (collection: CollectionName) => id.meta({ collection, isCopied: true })
/**
 * A value in the arguments that identifies a stored document by another field than its id, such as the email address of
 * a client.
 */
export const keyOf = (collection: CollectionName, field: string, longest: number) =>
  text(longest).meta({ collection, field })
/**
 * A list in the arguments. Every list needs a maximum length: a list without a limit could block the server for
 * everybody.
 */
export const list = <T extends z.ZodType>(of: T, most: number) => z.array(of).max(most)
/** The error for a value that is too large. The page then tells the user that the content is too long. */
export const TOO_MUCH = { error: 'The value is too large', params: { isTooMuch: true } }
/** Limits the total size of a value. Each of its texts and lists may be long, but not all of them at once. */
export const upTo = <T extends z.ZodType>(most: number, whole: T): T =>
  whole.refine(value => !isTooLong(value, most), TOO_MUCH)
type Added<T extends z.ZodType> = z.ZodType<z.output<T> | undefined, z.input<T>> & {
  _zod: { optout: 'optional' }
}
/**
 * Declares an argument or a field that was added to an existing call. The current page has to send it. Pages of older
 * versions may still be open and do not send it, so the server uses the default `instead`. Do not set a default that
 * could change which people the call affects.
 */
export function addedLater<T extends z.ZodType>(argument: T): Added<T>
export function addedLater<T extends z.ZodType>(argument: T, instead: z.output<T>): T
export function addedLater(argument: z.ZodType, instead?: unknown): unknown {
  return instead === undefined ? argument.optional() : argument.default(instead)
}
const DEEPEST = 10
const isTooDeep = (value: unknown, deepest = DEEPEST): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (!deepest || Object.values(value).some(part => isTooDeep(part, deepest - 1)))
/** A value of any type, with limits for its size and depth. */
export const unknownValue = (most: number) =>
  z
    .unknown()
    .refine(value => !isTooDeep(value) && !isTooLong(value, most), TOO_MUCH)
    .meta({ isBounded: true })
/** A calendar day such as 2027-01-31, the same in every time zone. */
export const day = z.iso
  .date()
  .refine(date => date >= FIRST_DAY && date <= LAST_DAY)
  .meta({ isBounded: true })
/** A point in time. All dates use this type: a date without a limit could become invalid when time is added to it. */
export const moment = z.date().min(FIRST_MOMENT).max(LAST_MOMENT).meta({ isBounded: true })
/** The maximum length of a list of clients. It may contain all clients of a team. */
export const MOST_CLIENTS = 20_000
/** The result of a method that returns nothing. */
export const done = z.undefined()
