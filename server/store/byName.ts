import { plainText } from '@/both/plainText'

interface Named<D> {
  document: D
  /** The name in lower case and without accents, in which searches look. */
  plain: string
  /** The text by which documents are sorted: Á sorts like A, but ñ after n. */
  rank: string
}
interface Wanted<D> {
  search?: string | null
  limit?: number
  matches?: (document: D) => boolean
}

const rankOf = (name: string) => plainText(name.replace(/ñ/gi, 'n\uffff'))

const byRank = (one: { rank: string }, other: { rank: string }) =>
  one.rank < other.rank ? -1 : one.rank > other.rank ? 1 : 0

/**
 * Returns a function that searches a long list by name, and sorts the result by name:
 *
 *     const foodsByName = byName((food: Food) => food.name)
 *     const { found, count } = foodsByName(db.Food.find(selector), { search, limit: 20 })
 *
 * Every word of the search must be in the name, in any order. `count` is the number of matches without the limit. The
 * function caches prepared names and sorted lists for as long as the documents stay the same.
 */
export function byName<D extends object>(nameOf: (document: D) => string) {
  const prepared = new WeakMap<D, Named<D>>()
  const prepare = (document: D) => {
    const name = nameOf(document)
    const named = prepared.get(document) ?? { document, plain: plainText(name), rank: rankOf(name) }
    prepared.set(document, named)
    return named
  }
  const ordered = new WeakMap<readonly D[], readonly Named<D>[]>()
  let latest: readonly Named<D>[] = []
  const order = (documents: readonly D[]) => {
    // Starts from the previous order, because a list that is nearly sorted is sorted quickly.
    const others = new Set(documents)
    const known = latest.filter(({ document }) => others.delete(document))
    latest = [...known, ...[...others].map(prepare)].sort(byRank)
    ordered.set(documents, latest)
    return latest
  }
  return (documents: readonly D[], { search, limit = Infinity, matches = () => true }: Wanted<D> = {}) => {
    const words = plainText(search ?? '')
      .split(/\s+/)
      .filter(Boolean)
    const found = (ordered.get(documents) ?? order(documents)).filter(
      ({ document, plain }) => words.every(word => plain.includes(word)) && matches(document),
    )
    return { found: found.slice(0, limit).map(({ document }) => document), count: found.length }
  }
}
