/**
 * Foods, recipes, exercises, videos and documents are edited in the same way. `useShownItem` loads the item,
 * `useItemForm` holds the form and its actions, and `ItemDialog` or `ItemButtons` show them. The area of each kind only
 * adds its fields, its messages and its server calls.
 */
import { computed, ref, toRaw, watch } from 'vue'
import type { Saved } from '@/both/contract/library'
import type { Owned } from '@/both/libraryRules'
import { t } from '@/i18n'
import { useAction } from '@/kit/actions'
import { useForm } from '@/kit/forms'
import { showSuccess } from '@/kit/messages'
import { useApproval, type Approval } from './approval'
import { rejectItem } from './itemActions'
import { savedItem } from './savedItem'
import type { useShownItem } from './shownItem'

/** The messages for one kind of item. */
interface ItemTexts {
  createdTitle: string
  created: string
  updated: string
  /** The message after saving, if the item has to wait for approval. */
  waits: string
  /** The question that is asked before the item is approved. */
  approve: string
  approved: string
}

interface Outcome {
  isNew: boolean
  isHandedIn: boolean
  savedId?: string
}

interface Steps<Item extends Owned & { _id: string }, Values> {
  /** Closes the dialog or the page of the form. */
  leave: () => Promise<unknown>
  shown: ReturnType<typeof useShownItem<Item>>
  texts: () => ItemTexts
  values: (item?: Item) => Values
  validate: (values: Values) => Partial<Record<keyof Values, string | false>>
  /** Waits for running uploads, such as pictures. Returns false if an upload has failed. */
  finish?: () => Promise<boolean | undefined>
  /**
   * Saves the item. Returns the server's response, which says whether the item now waits for approval. If the item was
   * already waiting for approval, the server returns nothing.
   */
  save: (values: Values, start: Values) => Promise<Saved | void>
  approve: (id: string, version: Date | null, values: Values) => Promise<unknown>
  /** Removes the item after a confirmation. Returns whether the item was removed. */
  remove: (id: string) => Promise<boolean>
}

/** The form of a library item. Handles creating, changing, approving and deleting it, and shows the messages. */
export const useItemForm = <Item extends Owned & { _id: string }, Values extends object>({
  leave,
  shown: { id, item, waits, isForApproval, mayEdit },
  texts,
  finish,
  ...steps
}: Steps<Item, Values>) => {
  const closeAndReport = async ({ isNew, isHandedIn, savedId }: Outcome, isApproved = false) => {
    await leave()
    if (!isHandedIn) savedItem.value = savedId
    const messages = texts()
    if (isApproved) return showSuccess(t('library.nutrition.valcontent.VALIDATEWORD'), messages.approved)
    const title = isNew ? messages.createdTitle : t('library.documents.UPDATEFINAL')
    if (isHandedIn) return showSuccess(title, messages.waits)
    return showSuccess(title, isNew ? messages.created : messages.updated)
  }
  let isSaved = false
  const form = useForm(() => steps.values(item.value), {
    about: () => id.value,
    validate: steps.validate,
    async change({ edited, start }): Promise<Outcome> {
      const isNew = !id.value
      const answer = await steps.save(edited, start)
      return { isNew, isHandedIn: answer?.waits ?? true, savedId: answer?._id }
    },
    saved: outcome => approval.isStoring() || closeAndReport(outcome),
  })

  const fillings = ref(0)
  const isMissing = ref(false)
  const fill = () => {
    fillings.value++
    isMissing.value = !!id.value && !item.value
    form.fill()
    approval.shown()
  }
  watch([item, mayEdit], ([found], [before, couldEdit]) => {
    // The item was still loading when the form opened.
    if (found && isMissing.value) fill()
    // Another user has deleted the item. For users who may edit it, the form stays open.
    if (!found && before && !couldEdit) isMissing.value = !!id.value
  })
  // Fills the form again if a changed version waits for approval, because this version may load later than the item.
  watch(waits, isWaiting => isWaiting && !form.dirty && fill())

  let stopWaiting = () => {}
  const { run: submit, busy } = useAction(async () => {
    isSaved = false
    const isLeft = new Promise<false>(resolve => (stopWaiting = () => resolve(false)))
    if (!finish || (await Promise.race([finish(), isLeft]))) isSaved = await form.submit()
  })
  /** Call this when the form is closed. Cancels a save that still waits for uploads. */
  const left = () => stopWaiting()
  const approval: Approval = useApproval({
    id: () => (isForApproval.value ? id.value : undefined),
    question: () => texts().approve,
    form,
    save: async () => (await submit()) && isSaved,
    showNewest: fill,
    async approve(itemId, read) {
      await steps.approve(itemId, read, toRaw(form.values) as Values)
      return itemId
    },
    approved: savedId => closeAndReport({ isNew: false, isHandedIn: false, savedId }, true),
  })
  const confirmRemoval = () => {
    if (isForApproval.value) return approval.reject()
    return (waits.value ? rejectItem : steps.remove)(id.value!)
  }
  const remove = async () => {
    if (!(await confirmRemoval())) return
    form.fill()
    await leave()
  }

  /** The props of `ItemButtons`. */
  const buttons = computed(() => ({
    isNew: !id.value,
    isForApproval: isForApproval.value,
    waits: waits.value,
    busy: busy.value || form.busy,
    approve: approval.approve,
    remove,
  }))
  /** The props and listeners of `ItemDialog`. */
  const dialog = computed(() => ({
    mayEdit: mayEdit.value,
    isMissing: isMissing.value,
    buttons: buttons.value,
    beforeClose: form.mayClose,
    onOpening: fill,
    onClosed: left,
    onSubmit: () => submit(),
  }))
  return { form, fill, left, fillings, isMissing, submit, buttons, dialog }
}
