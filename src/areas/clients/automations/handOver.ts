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

/** The plan being edited; unset for a new one. */
export const editPlan = sessionKey<string>('editPlan')
/** The plan's list while it is being worked on; the plan's dialog stores it. */
export const automations = sessionKey<Automation[]>('automations')
/** The plan begins with a trial, and so not on a day of the automations. */
export const trialPeriod = sessionKey<boolean>('trialPeriod')
/** The id of the tag whose automations are edited, or "newTag". */
export const editAutoTags = sessionKey<string>('editAutoTags')

/** The add-on being edited; unset for a new one. */
export const editProduct = sessionKey<string>('editProduct')
export const addonsAutomations = sessionKey<Automation[]>('addonsAutomations')

export const openTagAutomations = (tagId: string) => {
  editPlan.clear()
  automations.clear()
  editAutoTags.set(tagId)
  openDialog('editAutomationsModal')
}
export const openNewTag = () => openTagAutomations('newTag')

/** `planId` is absent for a new plan, `list` while the stored one is still to be shown. */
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
