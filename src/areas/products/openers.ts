import type { Addon, Plan } from '@/both/contract/products'
import { editPlan, editProduct } from '@/areas/clients'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newCouponModal: true
  }
}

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
