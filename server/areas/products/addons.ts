import { currencyOf } from '@/both/receiptSums'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { ownerOnly, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { editedContent, newContent, sellerOf, taxOf } from './content'

export const methods = defineMethods({
  addAddonProduct(caller, { taxStripeId, ...addon }) {
    const owner = ownerOnly(caller)
    const _id = db.Addons.insert({
      _id: caller.newId(),
      ...newContent(caller, addon, 'ONETIME'),
      ...taxOf(sellerOf(caller), taxStripeId),
      currency: currencyOf(owner),
      professionalId: owner._id,
      removed: false,
    })
    return db.Addons.findOne(_id)!
  },
  updateAddonProduct(caller, addonId, content, start) {
    const edited = editedContent(caller, ownAddon(caller, addonId), content, start, 'ONETIME')
    db.Addons.change(addonId, draft => Object.assign(draft, edited))
    return db.Addons.findOne(addonId)!
  },
  daleteAddonProduct(caller, addonId) {
    const { professionalId } = ownAddon(caller, addonId)
    db.Addons.change(addonId, addon => Object.assign(addon, { removed: true, updatedAt: now() }))
    const haveOffer = {
      'subscriptionData.professionalId': professionalId,
      'subscriptionData.privateAddonsOffered.addon': addonId,
    }
    for (const { _id } of db.Clients.find(haveOffer)) {
      db.Clients.change(_id, ({ subscriptionData }) => {
        subscriptionData.privateAddonsOffered = subscriptionData.privateAddonsOffered!.filter(
          ({ addon }) => addon !== addonId,
        )
      })
    }
  },
})

const NOT_REMOVED = { removed: { $ne: true } }

const ownAddon = (caller: Caller, _id: string) =>
  db.Addons.findOne({ _id, professionalId: ownerOnly(caller)._id, ...NOT_REMOVED }) ?? refuse('notFound')

export const publications = definePublications({
  allActiveAddonsForProfessional: caller => ({
    Addons: db.Addons.find({ professionalId: teamOf(caller), ...NOT_REMOVED }),
  }),
})
