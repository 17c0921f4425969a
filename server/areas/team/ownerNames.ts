import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import { beforeCommit } from '../../store/store'
import { libraryTables } from '../library'

// Lists show, sort and search items by the name of their author, which is stored in each item. A new name is copied
// there.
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
