import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { professionalSide, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import { waiting, waitingItem } from './items'

export const methods = defineMethods({
  removeItemToValidate(caller, _id) {
    waiting.remove(waitingItem(caller, _id)._id)
  },
})

export const publications = definePublications({
  allItemsToValidate(caller) {
    const [{ _id }, team] = [professionalSide(caller), teamOf(caller)]
    return { ItemsToValidate: db.ItemsToValidate.find({ team, ...(_id !== team && { owner: _id }) }) }
  },
})
