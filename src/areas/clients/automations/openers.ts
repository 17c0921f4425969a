/**
 * Opens the dialogs in which automations are chosen. Each dialog reads from a ref in this file what it edits. For a
 * tag, the dialog stores the chosen automations itself. For a plan or an add-on, it passes them to `choose`, because
 * the caller stores them together with the product.
 */
import { shallowRef } from 'vue'
import type { Automation } from '@/both/contract/automations'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    editAutomationsModal: true
    editAutomationsAddonsModal: true
  }
}

interface ProductAutomations {
  /** Undefined for a new product. */
  productId?: string
  /** The automations that are chosen now. They may not be stored yet. */
  list: readonly Automation[]
  choose: (list: Automation[]) => unknown
}
interface PlanAutomations extends ProductAutomations {
  /** Whether the plan begins with a trial. Then no automation can set the start date of the plan. */
  trialPeriod: boolean
}
interface Edited {
  plan?: PlanAutomations
  /** The id of a tag, or "newTag" for a new tag. */
  tagId?: string
}
/** What `editAutomationsModal` edits: the automations of a plan, or those of a tag. */
export const automations = shallowRef<Edited>({})
const open = (edited: Edited) => {
  automations.value = edited
  openDialog('editAutomationsModal')
}
export const openTagAutomations = (tagId: string) => open({ tagId })
export const openNewTag = () => openTagAutomations('newTag')
export const openPlanAutomations = (plan: PlanAutomations) => open({ plan })

export const addonsAutomations = shallowRef<ProductAutomations>()
export const openAddonAutomations = (addon: ProductAutomations) => {
  addonsAutomations.value = addon
  openDialog('editAutomationsAddonsModal')
}
