/**
 * Each item of the library contains the name of its author (`ownerName`), by which lists are sorted and searched. When
 * the name of a trainer changes, it is updated in all items of this trainer.
 */
import { fullName } from '@/both/people'
import type { ChangeOf } from '../../store/store'
import { libraryTables } from '../library'

export function updateOwnerNames(changes: readonly ChangeOf<'Professionals'>[]) {
  for (const { before, after } of changes) {
    if (!before || !after) continue
    const ownerName = fullName(after)
    if (ownerName === fullName(before)) continue
    for (const table of libraryTables.values())
      for (const { _id } of table.find({ owner: after._id }))
        table.change(_id, item => (item.ownerName = ownerName))
  }
}
