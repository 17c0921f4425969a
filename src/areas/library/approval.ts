/**
 * The owner of a team can require approval for what collaborators save in the library. New and changed items then wait
 * in the collection `ItemsToValidate` (the approval queue), where the owner can correct, approve or reject them.
 */
import type { Ref } from 'vue'
import { useAction } from '@/kit/actions'
import { confirmApproval, rejectItem } from './itemActions'
import { useReadVersion } from './readVersion'

interface Steps<Result> {
  /** The id of the item that is being checked. Undefined if the form was not opened for approval. */
  id: () => string | undefined
  question: () => string
  form: { readonly isValid: boolean; submit: () => Promise<boolean> }
  /** Saves the form. Default: `form.submit`. */
  save?: () => Promise<boolean>
  /**
   * Fills the form with the newest version of the item. Called if the author has submitted a new version while the
   * owner of the team was reading the item.
   */
  showNewest: () => void
  approve: (id: string, version: Date | null) => Promise<Result>
  approved: (result: Result) => unknown
}

export interface Approval {
  /** Asks for confirmation, saves the changes in the form, and approves the item. */
  approve: () => Promise<boolean>
  busy: Ref<boolean>
  /** Whether `approve` is saving the form. The form must stay open during this time. */
  isStoring: () => boolean
  /** Call this each time the form is filled with the stored item. */
  shown: () => void
  /** Rejects the item after a confirmation. Returns whether the item was rejected. */
  reject: () => Promise<boolean>
}

/** Lets the owner of the team approve or reject an item in the form that shows it. */
export const useApproval = <Result>({
  id,
  form,
  save = form.submit,
  showNewest,
  ...steps
}: Steps<Result>): Approval => {
  const version = useReadVersion(id, showNewest)
  let isStoring = false
  const { run: approve, busy } = useAction(async () => {
    const itemId = id()!
    if (form.isValid && !(await confirmApproval(steps.question(), itemId))) return
    isStoring = true
    const isStored = await save()
    isStoring = false
    if (isStored) await steps.approved(await version.decide(read => steps.approve(itemId, read)))
  })
  return {
    approve,
    busy,
    shown: version.shown,
    isStoring: () => isStoring,
    reject: () => version.decide(read => rejectItem(id()!, read)),
  }
}
