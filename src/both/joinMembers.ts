import { isSame } from './sameness'

type Members<Member> = ReadonlyMap<string, Member>
type Versions<T> = [stored: T, start: T, edited: T]

/**
 * Joins two edits of a list whose members are known by their keys. If the edit has moved any, they stand in its order, else
 * in the stored one. A member that only the other list has keeps its place there: right before the next one that both
 * have, or at the very top.
 */
export const joinMembers = <Member, Joined>(
  versions: Versions<Members<Member>>,
  join: (members: Versions<Member | undefined>, key: string) => Joined,
) => {
  const [now, before, after] = versions
  const staying = (members: Members<Member>, others: Members<Member>) =>
    [...members.keys()].filter(key => others.has(key))
  const isMoved = !isSame(staying(after, before), staying(before, after))
  const [order, other] = isMoved ? [after, now] : [now, after]
  const places = new Map([...order.keys()].map((key, at) => [key, at]))
  const [first] = staying(other, order)
  let next = places.size
  for (const key of [...other.keys()].toReversed()) {
    next = places.get(key) ?? next
    places.set(key, next)
    if (key === first) next = -1
  }
  return [...new Set([...other.keys(), ...order.keys()])]
    .sort((one, two) => places.get(one)! - places.get(two)!)
    .map(key => join([now.get(key), before.get(key), after.get(key)], key))
}
