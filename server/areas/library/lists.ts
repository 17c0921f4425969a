import type { CollectionName } from '@/both/collectionNames'
import type { PageWanted } from '@/both/contract/lists'
import type { DocumentOf } from '@/both/documents'
import type { SortValue } from '@/both/inOrder'
import type { Caller } from '../../connection/caller'
import { forTeam } from '../../connection/rights'
import { pageOf } from '../../store/pages'

type Any = { _id: string; name: string; description?: string; ownerName?: string }

interface List<Item> {
  /** All that the caller finds there, without what lists do not show. */
  find: (caller: Caller) => readonly Item[]
  /** What is sent without a page, where that is something else. */
  all?: (caller: Caller) => readonly Item[]
  /** What people look for beside names, descriptions and authors. */
  text?: (item: Item) => string
  /** What a column is sorted by, where that is not the field of its name. */
  columns?: { readonly [key: string]: (item: Item) => SortValue }
}

/** The publication of a list: the page that is wanted, or else all of it, and how many items it has. */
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
