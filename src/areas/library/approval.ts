/**
 * The owner of a team can require approval for what collaborators save in the library. Their new and changed items then
 * wait in the collection `ItemsToValidate`, the approval queue. The owner opens them there, may correct them, and
 * approves or rejects them.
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
  /** Called if the author has handed in a newer version. It has to fill the form with that version. */
  showNewest: () => void
  approve: (id: string, version: Date | null) => Promise<Result>
  approved: (result: Result) => unknown
}

export interface Approval {
  /** Asks for confirmation, saves the owner's changes, and approves the item. */
  approve: () => Promise<boolean>
  busy: Ref<boolean>
  /** Returns true while `approve` saves the form. The form must not close then. */
  isStoring: () => boolean
  /** Has to be called each time the form is filled with the stored item. */
  shown: () => void
  /** Asks for confirmation. Returns whether the item was rejected. */
  reject: () => Promise<boolean>
}

/** Lets the owner approve or reject an item in the form that shows it. */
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
