/**
 * Merges the order of a list that two users have edited. Used by `edits.ts` for lists in general, and by `weekEdits.ts`
 * for the weeks of a program and the tasks of a day. `Versions` contains the list three times: as it is stored, as it
 * was when the user began to edit, and as the user has edited it.
 */

type Entries<Entry> = ReadonlyMap<string, Entry>
type Versions<T> = [stored: T, start: T, edited: T]

interface Chain {
  readonly key: string
  readonly position: number
  readonly previous?: Chain
}

/** Returns the keys of the entries that were moved: the smallest set that explains the new order. */
const findMovedKeys = (before: Entries<unknown>, after: Entries<unknown>) => {
  const positions = new Map([...before.keys()].map((key, position) => [key, position]))
  const commonKeys = [...after.keys()].filter(key => positions.has(key))
  // Finds the longest list of keys that are still in their old order (longest increasing subsequence). All other keys
  // were moved.
  const chains: Chain[] = []
  for (const key of commonKeys) {
    const position = positions.get(key)!
    const length = chains.findLastIndex(chain => chain.position < position) + 1
    chains[length] = { key, position, previous: chains[length - 1] }
  }
  const moved = new Set(commonKeys)
  for (let chain = chains.at(-1); chain; chain = chain.previous) moved.delete(chain.key)
  return moved
}

/**
 * Merges two edits of a list whose entries have keys. `mergeEntry` merges the versions of a single entry. The result
 * has the stored order, except for entries that the user has added or moved. Such entries are placed before the entry
 * that follows them in the user's list.
 */
export const mergeEntries = <Entry, Merged>(
  versions: Versions<Entries<Entry>>,
  mergeEntry: (entries: Versions<Entry | undefined>, key: string) => Merged,
) => {
  const [now, before, after] = versions
  const [moved, movedByOthers] = [findMovedKeys(before, after), findMovedKeys(before, now)]
  const order = [...now.keys()].filter(key => !moved.has(key))
  const positions = new Map(order.map((key, position) => [key, position]))
  let next = positions.size
  for (const key of [...after.keys()].toReversed()) {
    if (!positions.has(key)) positions.set(key, next)
    else if (!movedByOthers.has(key)) next = positions.get(key)!
  }
  return [...new Set([...after.keys(), ...order])]
    .sort((one, two) => positions.get(one)! - positions.get(two)!)
    .map(key => mergeEntry([now.get(key), before.get(key), after.get(key)], key))
}
