import { isDeepStrictEqual } from 'node:util'

type Stored = { readonly _id: string }

/** Returns the part in which two lists differ, without the equal entries at the start and at the end. */
const changedPart = <T>(before: readonly T[], after: readonly T[]) => {
  let from = 0
  let [oldEnd, newEnd] = [before.length, after.length]
  while (from < oldEnd && from < newEnd && before[from] === after[from]) from++
  while (oldEnd > from && newEnd > from && before[oldEnd - 1] === after[newEnd - 1]) {
    oldEnd--
    newEnd--
  }
  return { from, old: before.slice(from, oldEnd), new: after.slice(from, newEnd) }
}

const idsOf = (documents: Stored[]) => documents.map(({ _id }) => _id)

const compare = (before: readonly Stored[], after: readonly Stored[]) => {
  // Skips identical objects (`===`) at the start and at the end. This is safe, because stored documents are never
  // modified.
  const changed = changedPart(before, after)
  const removedDocuments = new Map(changed.old.map(document => [document._id, document]))
  const put = changed.new.filter(document => {
    const previous = removedDocuments.get(document._id)
    removedDocuments.delete(document._id)
    return !isDeepStrictEqual(previous, document)
  })
  const ids = changedPart(idsOf(changed.old), idsOf(changed.new))
  const reordered = ids.old.length > 0 || ids.new.length > 0
  if (!put.length && !reordered) return undefined
  const order = { from: changed.from + ids.from, remove: ids.old.length, insert: ids.new }
  return { put, removed: [...removedDocuments.keys()], ...(reordered && { order }) }
}

const latest = new WeakMap<
  readonly Stored[],
  { after: readonly Stored[]; found: ReturnType<typeof compare> }
>()

/**
 * Returns the changes that turn the list `before` into `after`, or undefined if they are equal. The latest result for
 * each list is cached, because many subscribers get the same lists.
 */
export function difference(before: readonly Stored[], after: readonly Stored[]) {
  const known = latest.get(before)
  if (known?.after === after) return known.found
  const found = compare(before, after)
  latest.set(before, { after, found })
  return found
}
