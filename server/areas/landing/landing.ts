import type { Professional } from '@/both/contract/core'
import type { EditedLanding, Landing, PriceColumn, ShownProduct } from '@/both/contract/landing'
import { asEdited, landingOf, MOST_COLUMNS, addonAsShown, planAsShown } from '@/both/landing'
import type { Caller } from '../../rights/caller'
import { applyEdit } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields, OF_PROFESSIONALS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { ownProfile } from '../../rights/rights'
import { db } from '../../store/store'
import { ownFile } from '../messaging'
import { sellsEndedVoucher } from '../vouchers'

export const methods = defineMethods({
  updateLandingPage(caller, edited, professionalId, start) {
    const own = ownProfile(caller, professionalId)
    const stored = landingOf(own)
    const merged = applyEdit(asEdited(stored), start ?? asEdited(stored), edited)
    const landingInfo = {
      ...merged,
      pricing: columnsOf(own._id, stored, merged),
      transformations: picturesOf(caller, stored, merged),
    }
    db.Professionals.change(own._id, draft => Object.assign(draft, { landingInfo }))
  },
})

/**
 * Returns the columns of the price table, ready to be stored. A column keeps its copy of the product until the column
 * is removed and added again.
 */
function columnsOf(owner: string, stored: Landing, { pricing }: EditedLanding) {
  if (pricing.length > MOST_COLUMNS) refuse('tooManyColumns')
  return pricing.map(column => {
    const known = stored.pricing.find(({ id, plan }) => id === column.id && plan.id === column.plan.id)
    return { ...column, plan: known?.plan ?? productOf(owner, column.plan.id) }
  })
}

function productOf(owner: string, _id: string): ShownProduct {
  const plan = db.SubscriptionPlans.findOne({ _id, owner, removed: false })
  if (plan) return planAsShown(plan)
  const addon = db.Addons.findOne({ _id, professionalId: owner, removed: { $ne: true } })
  if (addon) return addonAsShown(addon)
  return refuse('productGone')
}

function picturesOf(caller: Caller, stored: Landing, { transformations }: EditedLanding) {
  const known = Object.values(stored.transformations)
  for (const id of Object.values(transformations)) {
    if (id && !known.includes(id)) ownFile(caller, 'Images', id)
  }
  return transformations
}

const isOnSale = ({ plan }: PriceColumn) =>
  [db.SubscriptionPlans, db.Addons].some(all => {
    const product = all.findOne(plan.id)
    return product && !product.removed && !sellsEndedVoucher(product)
  })

/**
 * Adds the higher price of the first payment to a column of the price table. Columns that older versions of the
 * application have stored do not contain this price.
 */
const withFirstPayment = ({ plan, ...column }: PriceColumn): PriceColumn => {
  const firstMonthExtra = db.SubscriptionPlans.findOne(plan.id)?.firstMonthExtra
  return { ...column, plan: { ...plan, firstMonthExtra } }
}

/**
 * Removes columns whose product can no longer be bought. Used for visitors only. The stored table keeps these columns.
 */
const withProductsOnSale = (owner: Professional): Professional => {
  const { landingInfo } = owner
  if (!landingInfo?.pricing?.length) return owner
  const pricing = landingInfo.pricing.filter(isOnSale).map(withFirstPayment)
  return { ...owner, landingInfo: { ...landingInfo, pricing } }
}

const bySubdomain = (subdomain: string) => ({ 'personalData.subdomain': subdomain })

export const publications = definePublications({
  profesionalExposedLanding(_caller, subdomain) {
    if (!subdomain) return {}
    const found = db.Professionals.find(bySubdomain(subdomain), OF_PROFESSIONALS.forLandingPage)
    return { Professionals: found.map(withProductsOnSale) }
  },
  transformationImg(_caller, subdomain) {
    if (!subdomain) return {}
    const [owner] = db.Professionals.find(
      bySubdomain(subdomain),
      selectFields(['landingInfo.transformations']),
    )
    const ids = owner ? Object.values(landingOf(owner).transformations).filter(Boolean) : []
    return { Images: db.Images.find({ _id: { $in: ids } }) }
  },
})
