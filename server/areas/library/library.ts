import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { db } from '../../store/store'
import { waiting, waitingFor, waitingItem } from './items'

export const methods = defineMethods({
  removeItemToValidate(caller, _id) {
    waiting.remove(waitingItem(caller, _id)._id)
  },
})

export const publications = definePublications({
  allItemsToValidate: caller => ({ ItemsToValidate: db.ItemsToValidate.find(waitingFor(caller)) }),
})
