/**
 * Each item of the library contains the name of its author (`ownerName`), by which lists are sorted and searched. When
 * the name of a trainer changes, it is updated in all items of this trainer.
 */
import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import { beforeCommit } from '../../store/store'
import { libraryTables } from '../library'

beforeCommit(changes => {
  for (const { collection, before, after } of changes) {
    if (collection !== 'Professionals' || !before || !after) continue
    const member = after as Professional
    const ownerName = fullName(member)
    if (ownerName === fullName(before as Professional)) continue
    for (const table of libraryTables.values())
      for (const { _id } of table.find({ owner: member._id }))
        table.change(_id, item => (item.ownerName = ownerName))
  }
})
