import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { db } from '../../store/store'
import { waiting, inApprovalQueue, waitingItem } from './items'
import { checkVersionRead, sendBack } from './sentBack'

export const methods = defineMethods({
  removeItemToValidate(caller, _id, versionRead) {
    const item = waitingItem(caller, _id)
    checkVersionRead(item, versionRead)
    sendBack(caller, item, 'discarded')
  },
  waitingVersion(caller, _id) {
    const item = waiting.findOne({ $and: [{ _id }, inApprovalQueue(caller)] })
    return item && { handedInAt: item.handedInAt, ownerName: String(item.ownerName ?? '') }
  },
})

export const publications = definePublications({
  allItemsToValidate: caller => ({ ItemsToValidate: db.ItemsToValidate.find(inApprovalQueue(caller)) }),
})
