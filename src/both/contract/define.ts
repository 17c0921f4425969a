import { z } from 'zod'
import type { CollectionName } from '../collectionNames'

const tuple = <A extends readonly z.ZodType[]>(args: A) =>
  z.tuple(args as unknown as [z.ZodType]) as unknown as z.ZodTuple<[...A], null>

/** One server method: what it takes, in order, and what it answers. */
export const method = <const A extends readonly z.ZodType[], R extends z.ZodType>(args: A, result: R) => ({
  args: tuple(args),
  result,
})

/** One live publication: what it takes, the collections it delivers into, and the counts it tells. */
export const publication = <
  const A extends readonly z.ZodType[],
  const C extends readonly CollectionName[],
  const N extends readonly string[] = [],
>(
  args: A,
  collections: C,
  counts: N = [] as unknown as N,
) => ({ args: tuple(args), collections, counts })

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

export const id = z.string().min(1).max(64)
export const text = (longest = 10_000) => z.string().max(longest)
/** The answer of a method that only does something. */
export const done = z.undefined()
