import type { Ref } from 'vue'
import { useAction } from '@/kit/actions'
import { mayApprove, rejectItem } from './itemActions'
import { useReadVersion } from './readVersion'

interface Steps<Result> {
  /** What is looked through, where it was handed in. */
  id: () => string | undefined
  question: () => string
  form: { readonly isValid: boolean; submit: () => Promise<boolean> }
  /** Where there is more to it than to submit the form. */
  save?: () => Promise<boolean>
  /** To be done when a newer version has come. */
  showNewest: () => void
  approve: (id: string, version: Date | null) => Promise<Result>
  approved: (result: Result) => unknown
}

export interface Approval {
  /** What the owner has changed is stored first. */
  approve: () => Promise<boolean>
  busy: Ref<boolean>
  /** Tells the form that more follows once it is saved. */
  isStoring: () => boolean
  /** To be told whenever the form shows what is stored. */
  shown: () => void
  /** Asks first, and tells whether it was done. */
  reject: () => Promise<boolean>
}

/** What the owner can make of something that was handed in, in the form that shows it. */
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
    if (form.isValid && !(await mayApprove(steps.question(), itemId))) return
    isStoring = true
    const isStored = await save()
    isStoring = false
    if (isStored) await steps.approved(await version.decide(read => steps.approve(itemId, read)))
  })
  return {
    ...{ approve, busy, shown: version.shown },
    isStoring: () => isStoring,
    reject: () => version.decide(read => rejectItem(id()!, read)),
  }
}
