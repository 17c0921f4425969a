import type { CollectionName } from '@/both/collectionNames'
import type { PageWanted } from '@/both/contract/lists'
import type { DocumentOf } from '@/both/documents'
import type { SortValue } from '@/both/sortRows'
import type { Caller } from '../../rights/caller'
import { forTeam } from '../../rights/rights'
import { pageOf } from '../../store/pages'

type Any = { _id: string; name: string; description?: string; ownerName?: string }

interface List<Item> {
  /** Returns all items that the caller can see, without the fields that lists do not show. */
  find: (caller: Caller) => readonly Item[]
  /** Returns the items for requests that ask for the whole list instead of one page. Default: `find`. */
  all?: (caller: Caller) => readonly Item[]
  /** Returns text for the search, in addition to the name, the description and the author of the item. */
  text?: (item: Item) => string
  /** Returns the value to sort by, for each column that is not sorted by the field of the same name. */
  columns?: { readonly [key: string]: (item: Item) => SortValue }
}

/**
 * Returns the publication for a list of items. The publication sends the requested page or, without a page, all items.
 * It also sends the number of items on all pages.
 */
export function listOf<Name extends CollectionName>(collection: Name, list: List<DocumentOf<Name>>) {
  const { find, all = find, text, columns } = list as unknown as List<Any>
  const textOf = (item: Any) => [item.name, item.description, item.ownerName, text?.(item)].join('\n')
  const listed = (caller: Caller, page?: PageWanted) => {
    if (page) return pageOf(find(caller), page, { text: textOf, columns })
    const found = all(caller)
    return { found, count: found.length }
  }
  return (caller: Caller, page?: PageWanted) =>
    forTeam(caller, () => {
      const { found, count } = listed(caller, page)
      return { [collection]: found, counts: { found: count } } as Listed<Name>
    })
}
type Listed<Name extends CollectionName> = { [N in Name]: readonly DocumentOf<N>[] } & {
  counts: { found: number }
}
