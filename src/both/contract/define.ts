import { z } from 'zod'
import { FIRST_DAY, FIRST_MOMENT, isWithin, LAST_DAY, LAST_MOMENT, type Bounds } from '../bounds'
import type { CollectionName } from '../collectionNames'
import type { Permission } from '../permissions'
import { isTooLong } from '../sizes'

/**
 * Who may call, asked before the arguments are read: anyone, whoever is signed in, clients, owners and
 * collaborators, owners alone, or those of the team who have a permission. Whose documents the arguments name is
 * for the body to check. What starts before the sign-in is for anyone, and delivers nothing to visitors.
 */
export type Who = 'anyone' | 'signedIn' | 'client' | 'team' | 'owner' | Permission
/** With a list, whoever is one of them. */
type Allowed = Who | readonly Who[]

/** So many at once, and from then on one each so many seconds. */
export interface Bound {
  atOnce: number
  every: number
}

/**
 * How often one account may call, or one address for visitors. Forty people who sign up and pay in a gym on one evening,
 * with mistakes, share an address and must not reach any.
 */
export const LIMITS = {
  /** What pages ask by themselves. All the pages of a gym come back at once when its line does. */
  opening: { atOnce: 5000, every: 0.05 },
  /** Signing in, apart from all else, so that nobody keeps a gym out. Wrong passwords are slowed down besides. */
  entering: { atOnce: 1000, every: 1 },
  /** What is looked up by an address or a name. */
  asking: { atOnce: 800, every: 5 },
  /** What opens or gives something to whoever has the right code, where codes are short enough to be guessed. */
  trying: { atOnce: 400, every: 30 },
  /** What visitors leave behind, step by step. */
  noting: { atOnce: 1000, every: 4 },
  /** Mails with a way in, whatever the call that causes them, and mails written by hand. */
  mailing: { atOnce: 200, every: 30 },
  /** Mails with a way in to the same person, whoever causes them. */
  receiving: { atOnce: 10, every: 360 },
  /** Links for a new password, apart from all else: whoever has asked for too many can still sign up and buy. */
  remembering: { atOnce: 10, every: 360 },
  /** Megabytes of files and documents, from those whose address nobody has confirmed: each of forty may send a set of photos. */
  storing: { atOnce: 2000, every: 60 },
} as const satisfies Record<string, Bound>
export type Limit = keyof typeof LIMITS

/**
 * What one page of a visitor may do of it, so that a single one never uses up what all of a network have. Forty people may
 * sign up on the tablet that stands at a gym's door.
 */
export const OF_ONE_PAGE: { readonly [L in Limit]?: Bound } = {
  opening: { atOnce: 500, every: 0.5 },
  entering: { atOnce: 50, every: 10 },
  asking: { atOnce: 400, every: 10 },
  trying: { atOnce: 200, every: 60 },
  noting: { atOnce: 500, every: 8 },
  mailing: { atOnce: 100, every: 60 },
}
interface Limited {
  who: Allowed
  limit: Limit
}

/** Who may call, and how often. Nothing is open to visitors without a limit. */
export const limited = (limit: Limit, who: Allowed): Limited => ({ who, limit })
type Admitted = Exclude<Who, 'anyone'> | readonly Exclude<Who, 'anyone'>[] | Limited
const admitted = (admitted: Admitted): { who: Allowed; limit?: Limit } =>
  typeof admitted === 'object' && 'limit' in admitted ? admitted : { who: admitted }

const tuple = <A extends readonly z.ZodType[]>(args: A) =>
  z.tuple(args as unknown as [z.ZodType]) as unknown as z.ZodTuple<[...A], null>

/** One server method: who may call it, what it takes, in order, and what it answers. */
export const method = <const A extends readonly z.ZodType[], R extends z.ZodType>(
  who: Admitted,
  args: A,
  result: R,
) => ({ ...admitted(who), args: tuple(args), result })

/** One live publication: who may follow it, what it takes, the collections it delivers into, and the counts it tells. */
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

/** The fields a document shape names, without the open end that lets it keep the others. */
export type Known<T> = T extends Date | string | number | boolean | null | undefined
  ? T
  : T extends readonly (infer E)[]
    ? Known<E>[]
    : T extends object
      ? { [K in keyof T as OpenEnd<T, K>]: Known<T[K]> }
      : T
/** A record has nothing but its open end, which therefore stays. */
type OpenEnd<T, K extends keyof T> = string extends K ? (Named<T> extends never ? K : never) : K
type Named<T> = keyof { [K in keyof T as string extends K ? never : K]: 1 }
export type Shape<S extends z.ZodType> = Known<z.infer<S>>

export const text = (longest = 10_000) => z.string().max(longest)
/** A number that is kept as text. */
export const figure = (bounds: Bounds) => text(20).refine(isWithin(bounds))
/** Of a stored document, or in an answer. */
export const id = z.string().min(1).max(64)
/** For an id in the arguments that leads to nothing which the caller may not see: copies keep where they are from. */
export const mentioned = text(200).meta({ isMentioned: true })
/** The id of a stored document. Tests fill in those of others, to see that the server refuses them. */
export const idOf = (collection: CollectionName) => id.meta({ collection })
/** For what is copied where it is chosen: it may have been deleted since somebody chose it. */
export const copiedFrom = (collection: CollectionName) => id.meta({ collection, isCopied: true })
/** Another text by which the arguments name a stored document, such as the e-mail of a client. */
export const keyOf = (collection: CollectionName, field: string, longest: number) =>
  text(longest).meta({ collection, field })
/** All lists in the arguments are made by this: one without an end could keep the server busy for everybody. */
export const list = <T extends z.ZodType>(of: T, most: number) => z.array(of).max(most)
/** Tells the server that people have to hear of it. */
export const TOO_MUCH = { error: 'Too much at once', params: { isTooMuch: true } }
/** Something that is stored as one: its texts and lists may be long, but not all of them. */
export const upTo = <T extends z.ZodType>(most: number, whole: T): T =>
  whole.refine(value => !isTooLong(value, most), TOO_MUCH)
type Added<T extends z.ZodType> = z.ZodType<z.output<T> | undefined, z.input<T>> & {
  _zod: { optout: 'optional' }
}
/**
 * For what was added to a method, such as the version that an edit began with: our pages have to send it, while those
 * of an older version, which stay open, call without it. Where something has to stand there, `instead` does; it must not
 * say for whom.
 */
export function added<T extends z.ZodType>(argument: T): Added<T>
export function added<T extends z.ZodType>(argument: T, instead: z.output<T>): T
export function added(argument: z.ZodType, instead?: unknown): unknown {
  return instead === undefined ? argument.optional() : argument.default(instead)
}
const DEEPEST = 10
const isTooDeep = (value: unknown, deepest = DEEPEST): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (!deepest || Object.values(value).some(part => isTooDeep(part, deepest - 1)))
/** What others have made, in a form of their own. What lies too deep in it could never be read or compared again. */
export const anything = (most: number) =>
  z
    .unknown()
    .refine(value => !isTooDeep(value) && !isTooLong(value, most), TOO_MUCH)
    .meta({ isBounded: true })
/** A date in the calendar, as 2027-01-31: the same day wherever it is read. */
export const day = z.iso
  .date()
  .refine(date => date >= FIRST_DAY && date <= LAST_DAY)
  .meta({ isBounded: true })
/** All dates are of this type: one without an end is none any more once something is added to it. */
export const moment = z.date().min(FIRST_MOMENT).max(LAST_MOMENT).meta({ isBounded: true })
/** Of a whole team. */
export const MOST_CLIENTS = 20_000
/** The answer of a method that only does something. */
export const done = z.undefined()
