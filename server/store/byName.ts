import { plainText } from '@/both/plainText'

interface SearchableDocument<D> {
  document: D
  /** The name in lower case and without accents, for searching. */
  searchText: string
  /** The text by which documents are sorted: Á sorts like A, but ñ after n. */
  sortText: string
}
interface SearchOptions<D> {
  search?: string | null
  limit?: number
  matches?: (document: D) => boolean
}

const sortTextOf = (name: string) => plainText(name.replace(/ñ/gi, 'n\uffff'))

const bySortText = (one: { sortText: string }, other: { sortText: string }) =>
  one.sortText < other.sortText ? -1 : one.sortText > other.sortText ? 1 : 0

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
  const prepared = new WeakMap<D, SearchableDocument<D>>()
  const prepare = (document: D) => {
    const name = nameOf(document)
    const named = prepared.get(document) ?? {
      document,
      searchText: plainText(name),
      sortText: sortTextOf(name),
    }
    prepared.set(document, named)
    return named
  }
  const sortedLists = new WeakMap<readonly D[], readonly SearchableDocument<D>[]>()
  let previousOrder: readonly SearchableDocument<D>[] = []
  const order = (documents: readonly D[]) => {
    // Starts from the previous order, because a list that is nearly sorted is sorted quickly.
    const others = new Set(documents)
    const known = previousOrder.filter(({ document }) => others.delete(document))
    previousOrder = [...known, ...[...others].map(prepare)].sort(bySortText)
    sortedLists.set(documents, previousOrder)
    return previousOrder
  }
  return (
    documents: readonly D[],
    { search, limit = Infinity, matches = () => true }: SearchOptions<D> = {},
  ) => {
    const words = plainText(search ?? '')
      .split(/\s+/)
      .filter(Boolean)
    const found = (sortedLists.get(documents) ?? order(documents)).filter(
      ({ document, searchText }) => words.every(word => searchText.includes(word)) && matches(document),
    )
    return { found: found.slice(0, limit).map(({ document }) => document), count: found.length }
  }
}
