/**
 * Opens the dialogs in which automations are chosen, and passes values between them and the dialogs for plans and
 * add-ons. The values are stored in session keys.
 *
 * - For a plan, `editAutomationsModal` writes the chosen automations to the key `automations`. `newPlanModal` stores
 *   them together with the plan.
 * - For an add-on, `editAutomationsAddonsModal` writes them to `addonsAutomations`, and `newAddonModal` stores them.
 * - For a tag, `editAutomationsModal` stores them itself.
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
/** Whether the plan begins with a trial. Then no automation can set the start date of the plan. */
export const trialPeriod = sessionKey<boolean>('trialPeriod')
/** The id of the tag whose automations are edited, or "newTag" for a new tag. */
export const editAutoTags = sessionKey<string>('editAutoTags')

/** The id of the add-on that is being edited. Not set for a new add-on. */
export const editProduct = sessionKey<string>('editProduct')
/** The automations of the add-on while they are being edited. `newAddonModal` stores them. */
export const addonsAutomations = sessionKey<Automation[]>('addonsAutomations')

export const openTagAutomations = (tagId: string) => {
  editPlan.clear()
  automations.clear()
  editAutoTags.set(tagId)
  openDialog('editAutomationsModal')
}
export const openNewTag = () => openTagAutomations('newTag')

/**
 * Opens the dialog with the automations of a plan. `planId` is undefined for a new plan. `list` contains automations
 * that are not saved yet. Default: the stored automations of the plan.
 */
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
