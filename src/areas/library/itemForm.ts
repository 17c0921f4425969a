import { computed, ref, toRaw, watch } from 'vue'
import type { Saved } from '@/both/contract/library'
import type { Owned } from '@/both/libraryRules'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useAction } from '@/kit/actions'
import { useForm } from '@/kit/forms'
import { showSuccess } from '@/kit/messages'
import { useApproval, type Approval } from './approval'
import { rejectItem } from './itemActions'
import { savedItem } from './savedItem'
import type { useShownItem } from './shownItem'

/** The words for one kind of item. */
interface ItemTexts {
  createdTitle: string
  created: string
  updated: string
  /** It was handed in. */
  waits: string
  /** Asked before it is approved. */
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
  /** Waits for what is on its way, such as pictures, and tells whether it has arrived. */
  finish?: () => Promise<boolean | undefined>
  /** The answer tells where the item has gone; what its author changes while it waits goes on waiting. */
  save: (values: Values, start: Values) => Promise<Saved | void>
  approve: (id: string, version: Date | null, values: Values) => Promise<unknown>
  /** Asks first, and tells whether it was done. */
  remove: (id: string) => Promise<boolean>
}

export const tagFault = (tags: readonly string[]) =>
  tags.some(tag => /["']/.test(tag)) && t('modals.editclientprofile.INVALIDTAG')

/** The form of a library item: it is made, changed, handed in, approved and deleted there. */
export const useItemForm = <Item extends Owned & { _id: string }, Values extends object>({
  leave,
  shown: { id, item, waits, validates, mayEdit },
  texts,
  finish,
  ...steps
}: Steps<Item, Values>) => {
  const end = async ({ isNew, isHandedIn, savedId }: Outcome, isApproved = false) => {
    await leave()
    if (!isHandedIn) savedItem.value = savedId
    const words = texts()
    if (isApproved) return showSuccess(t('library.nutrition.valcontent.VALIDATEWORD'), words.approved)
    const title = isNew ? words.createdTitle : t('library.documents.UPDATEFINAL')
    if (isHandedIn) return showSuccess(title, words.waits)
    return showSuccess(title, isNew ? words.created : words.updated)
  }
  let isSaved = false
  const form = useForm(() => steps.values(item.value), {
    about: () => id.value,
    validate: steps.validate,
    async change({ edited, start }): Promise<Outcome> {
      const isNew = !id.value
      const answer = await steps.save(edited, start)
      return { isNew, isHandedIn: answer?.waits ?? needsApproval.value, savedId: answer?._id }
    },
    saved: outcome => approval.isStoring() || end(outcome),
  })

  const fillings = ref(0)
  const isMissing = ref(false)
  const fill = () => {
    fillings.value++
    isMissing.value = !!id.value && !item.value
    form.fill()
    approval.shown()
  }
  // It may still be on its way.
  watch(item, found => found && isMissing.value && fill())
  // So may be the version that waits for approval, with which its author goes on.
  watch(waits, isWaiting => isWaiting && !form.dirty && fill())

  let stopWaiting = () => {}
  const { run: submit, busy } = useAction(async () => {
    isSaved = false
    const isLeft = new Promise<false>(resolve => (stopWaiting = () => resolve(false)))
    if (!finish || (await Promise.race([finish(), isLeft]))) isSaved = await form.submit()
  })
  /** Who has left the form wants nothing saved any more, whatever is still on its way. */
  const left = () => stopWaiting()
  const approval: Approval = useApproval({
    id: () => (validates.value ? id.value : undefined),
    question: () => texts().approve,
    form,
    save: async () => (await submit()) && isSaved,
    showNewest: fill,
    async approve(itemId, read) {
      await steps.approve(itemId, read, toRaw(form.values) as Values)
      return itemId
    },
    approved: savedId => end({ isNew: false, isHandedIn: false, savedId }, true),
  })
  const ask = () => {
    if (validates.value) return approval.reject()
    return (waits.value ? rejectItem : steps.remove)(id.value!)
  }
  const remove = async () => {
    if (!(await ask())) return
    form.fill()
    await leave()
  }

  /** For ItemButtons. */
  const buttons = computed(() => ({
    ...{ isNew: !id.value, validates: validates.value, waits: waits.value },
    ...{ busy: busy.value || form.busy, approve: approval.approve, remove },
  }))
  /** For ItemDialog. */
  const dialog = computed(() => ({
    ...{ mayEdit: mayEdit.value, isMissing: isMissing.value, buttons: buttons.value },
    ...{ beforeClose: form.mayClose, onOpening: fill, onClosed: left, onSubmit: () => submit() },
  }))
  return { form, fill, left, fillings, isMissing, submit, buttons, dialog }
}
