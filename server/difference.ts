import { isDeepStrictEqual } from 'node:util'

type Stored = { readonly _id: string }
type List = readonly Stored[]

/** Where two lists begin and cease to differ. */
const changedStretch = (before: List, after: List, same: (a: Stored, b: Stored) => boolean) => {
  const shorter = Math.min(before.length, after.length)
  let from = 0
  while (from < shorter && same(before[from]!, after[from]!)) from++
  let tail = 0
  while (tail < shorter - from && same(before.at(-1 - tail)!, after.at(-1 - tail)!)) tail++
  return { from, old: before.slice(from, before.length - tail), new: after.slice(from, after.length - tail) }
}

/** What must be sent so that somebody who holds `before` holds `after`; nothing when they are equal. */
export function difference(before: List, after: List) {
  const documents = changedStretch(before, after, (a, b) => a === b)
  const gone = new Map(documents.old.map(document => [document._id, document]))
  const put = documents.new.filter(document => {
    const previous = gone.get(document._id)
    gone.delete(document._id)
    return !isDeepStrictEqual(previous, document)
  })
  const ids = changedStretch(before, after, (a, b) => a._id === b._id)
  const reordered = ids.old.length > 0 || ids.new.length > 0
  if (!put.length && !reordered) return undefined
  const order = { from: ids.from, remove: ids.old.length, insert: ids.new.map(({ _id }) => _id) }
  return { put, removed: [...gone.keys()], ...(reordered && { order }) }
}
