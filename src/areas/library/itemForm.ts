import { computed, ref, watch } from 'vue'
import type { Saved } from '@/both/contract/library'
import type { Owned } from '@/both/libraryRules'
import { call } from '@/core/connection'
import { t } from '@/i18n'
import { useForm } from '@/kit/forms'
import { askAndDo, confirm, showSuccess } from '@/kit/messages'
import type { useShownItem } from './shownItem'

/** The words of one kind of item; a text below a fixed title. */
export interface ItemTexts {
  createdTitle: string
  created: string
  updated: string
  /** It was handed in. */
  waits: string
  approve: string
  approved: string
  remove?: string
  removed?: string
}

interface Steps<Item extends Owned & { _id: string }, Values> {
  /** Closes the dialog or the page of the form. */
  leave: () => Promise<unknown>
  shown: ReturnType<typeof useShownItem<Item>>
  texts: () => ItemTexts
  values: (item?: Item) => Values
  validate?: (values: Values) => Partial<Record<keyof Values, string | false>>
  /** The answer tells where the item has gone; one that waits already goes on waiting. */
  save: (values: Values, start: Values) => Promise<Saved | void>
  approve: (id: string, values: Values) => Promise<unknown>
  remove: (id: string) => Promise<unknown>
}

/** The form of a library item in its dialog: it is made, changed, handed in, approved and deleted there. */
export const useItemForm = <Item extends Owned & { _id: string }, Values extends object>({
  leave,
  shown,
  texts,
  values,
  validate,
  save,
  approve,
  remove,
}: Steps<Item, Values>) => {
  const { id, item, waits } = shown
  let approves = false
  const form = useForm(() => values(item.value), {
    validate,
    async save(sent, _, start) {
      const isNew = !id.value
      const answer = await save(sent, start)
      if (approves) await approve(id.value!, sent)
      return { isNew, isApproved: approves, isHandedIn: !!answer?.waits }
    },
    async saved({ isNew, isApproved, isHandedIn }) {
      await leave()
      const words = texts()
      if (isApproved) return showSuccess(t('library.nutrition.valcontent.VALIDATEWORD'), words.approved)
      const title = isNew ? words.createdTitle : t('library.documents.UPDATEFINAL')
      if (isHandedIn) return showSuccess(title, words.waits, 2500)
      return showSuccess(title, isNew ? words.created : words.updated)
    },
  })

  const isMissing = ref(false)
  const fill = () => {
    isMissing.value = !!id.value && !item.value
    form.fill()
  }
  // It may still be on its way.
  watch(item, found => found && isMissing.value && fill())

  const approveIt = async () => {
    const answer = await confirm({
      title: texts().approve,
      cancelLabel: t('dashboard.swal.NOCANCEL'),
      confirmLabel: t('library.nutrition.valcontent.VALIDATEYES'),
      harmless: true,
    })
    if (answer !== 'confirmed') return
    approves = true
    await form.submit()
    approves = false
  }

  const removeIt = async () => {
    const isRemoved = await askAndDo({
      title: t('dashboard.swal.SURE'),
      text: texts().remove,
      cancelLabel: t('dashboard.swal.NOBACK'),
      confirmLabel: t('dashboard.swal.YESDELETE'),
      action: () => (waits.value ? call('removeItemToValidate', id.value!) : remove(id.value!)),
      success: { title: t('dashboard.swal.DELETE'), text: texts().removed },
    })
    if (!isRemoved) return
    form.fill()
    await leave()
  }

  return {
    form,
    fill,
    isMissing: computed(() => isMissing.value),
    approve: approveIt,
    remove: removeIt,
  }
}
