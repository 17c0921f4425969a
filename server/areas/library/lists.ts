import type { Listed } from '@/both/contract/library'
import type { DocumentOf } from '@/both/documents'
import type { SortValue } from '@/both/inOrder'
import type { PageWanted } from '@/both/contract/lists'
import type { Caller } from '../../connection/caller'
import { pageOf } from '../../store/pages'

interface List<Item> {
  /** All that the caller finds there, without what lists do not show. */
  find: (caller: Caller) => readonly Item[]
  /** What people look for beside names, descriptions and authors. */
  text?: (item: Item) => string
  /** What a column is sorted by, where that is not the field of its name. */
  columns?: { readonly [key: string]: (item: Item) => SortValue }
}
type Any = { _id: string; name: string; description?: string; ownerName?: string }

const lists = new Map<Listed, List<Any>>()
/** Says how the items of a kind stand in lists. */
export const listed = <Name extends Listed>(collection: Name, list: List<DocumentOf<Name>>) =>
  void lists.set(collection, list as never)

export function listPage(caller: Caller, collection: Listed, page: PageWanted) {
  const { find, text, columns } = lists.get(collection)!
  const { found, count } = pageOf(find(caller), page, {
    text: item => [item.name, item.description, item.ownerName, text?.(item)].join('\n'),
    columns,
  })
  return { [collection]: found, counts: { found: count } }
}
