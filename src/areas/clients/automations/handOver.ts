/**
 * These keys pass values between the dialogs for automations and the dialogs for plans, add-ons and tags. An `open…`
 * function sets them and opens a dialog for automations. This dialog writes the chosen automations of a plan or an
 * add-on back to its key, and the dialog of the plan or add-on stores them. Those of a tag are stored at once.
 */
import type { Automation } from '@/both/contract/automations'
import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    editAutomationsModal: true
    editAutomationsAddonsModal: true
    newPlanModal: true
    newAddonModal: true
  }
}

/** The id of the plan that is being edited. Not set for a new plan. */
export const editPlan = sessionKey<string>('editPlan')
/** The automations of the plan while they are being edited. `newPlanModal` stores them. */
export const automations = sessionKey<Automation[]>('automations')
/** Whether the plan begins with a trial. Its start date cannot be set by an automation then. */
export const trialPeriod = sessionKey<boolean>('trialPeriod')
/** The id of the tag whose automations are edited, or "newTag". */
export const editAutoTags = sessionKey<string>('editAutoTags')

/** The id of the add-on that is being edited. Not set for a new add-on. */
export const editProduct = sessionKey<string>('editProduct')
export const addonsAutomations = sessionKey<Automation[]>('addonsAutomations')

export const openTagAutomations = (tagId: string) => {
  editPlan.clear()
  automations.clear()
  editAutoTags.set(tagId)
  openDialog('editAutomationsModal')
}
export const openNewTag = () => openTagAutomations('newTag')

/** Leave out `planId` for a new plan. Without `list`, the dialog shows the stored automations. */
export const openPlanAutomations = (planId?: string, list?: readonly Automation[], hasTrial = false) => {
  trialPeriod.set(hasTrial)
  editAutoTags.clear()
  editPlan.set(planId)
  automations.set(list && [...list])
  openDialog('editAutomationsModal')
}

export const openAddonAutomations = (addonId?: string, list?: readonly Automation[]) => {
  editProduct.set(addonId)
  addonsAutomations.set(list && [...list])
  openDialog('editAutomationsAddonsModal')
}
