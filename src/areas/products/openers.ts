import type { Addon, Plan } from '@/both/contract/products'
import { sessionKey } from '@/core/session'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newPlanModal: true
    newAddonModal: true
    newCouponModal: true
  }
}

/** The id of the plan that is being edited. Not set for a new plan. */
export const editPlan = sessionKey<string>('editPlan')
/** The id of the add-on that is being edited. Not set for a new add-on. */
export const editProduct = sessionKey<string>('editProduct')

export const openNewPlan = () => {
  editPlan.clear()
  openDialog('newPlanModal')
}
export const openPlan = ({ _id }: Plan) => {
  editPlan.set(_id)
  openDialog('newPlanModal')
}

export const openNewAddon = () => {
  editProduct.clear()
  openDialog('newAddonModal')
}
export const openAddon = ({ _id }: Addon) => {
  editProduct.set(_id)
  openDialog('newAddonModal')
}
