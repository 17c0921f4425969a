/**
 * Merges the order of a list that two users have edited. Used by `edits.ts` for lists in general, and by `weekEdits.ts`
 * for the weeks of a program and the tasks of a day. `Versions` are the stored list, the one from which the user
 * started to edit, and the edited one.
 */

type Members<Member> = ReadonlyMap<string, Member>
type Versions<T> = [stored: T, start: T, edited: T]

interface Chain {
  readonly key: string
  readonly place: number
  readonly former?: Chain
}

/** Returns the keys of the entries that were moved: the smallest set that explains the new order. */
const movedOnes = (before: Members<unknown>, after: Members<unknown>) => {
  const places = new Map([...before.keys()].map((key, place) => [key, place]))
  const staying = [...after.keys()].filter(key => places.has(key))
  // Finds the longest increasing subsequence: for each length, the chain with the lowest last place.
  const chains: Chain[] = []
  for (const key of staying) {
    const place = places.get(key)!
    const length = chains.findLastIndex(chain => chain.place < place) + 1
    chains[length] = { key, place, former: chains[length - 1] }
  }
  const moved = new Set(staying)
  for (let chain = chains.at(-1); chain; chain = chain.former) moved.delete(chain.key)
  return moved
}

/**
 * Merges two edits of a list whose entries have keys. `join` merges the versions of a single entry. The result has the
 * stored order. Entries that the user has added or moved are placed before the next entry that neither edit has moved.
 */
export const joinMembers = <Member, Joined>(
  versions: Versions<Members<Member>>,
  join: (members: Versions<Member | undefined>, key: string) => Joined,
) => {
  const [now, before, after] = versions
  const [moved, theirs] = [movedOnes(before, after), movedOnes(before, now)]
  const order = [...now.keys()].filter(key => !moved.has(key))
  const places = new Map(order.map((key, place) => [key, place]))
  let next = places.size
  for (const key of [...after.keys()].toReversed()) {
    if (!places.has(key)) places.set(key, next)
    else if (!theirs.has(key)) next = places.get(key)!
  }
  return [...new Set([...after.keys(), ...order])]
    .sort((one, two) => places.get(one)! - places.get(two)!)
    .map(key => join([now.get(key), before.get(key), after.get(key)], key))
}
