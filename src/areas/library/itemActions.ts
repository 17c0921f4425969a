import { ItemsToValidate } from '@/collections'
import { call } from '@/core/connection'
import { t } from '@/i18n'
import { nameOfPart } from '@/kit/forms'
import { askAndDo, confirm } from '@/kit/messages'

interface Removal {
  /** Its name. */
  about?: string
  text: string
  /** What is said afterwards. */
  removed?: string
  action: () => Promise<unknown>
}

/** Asks before an item leaves its library. */
export const removeItem = ({ about, text, removed, action }: Removal) =>
  askAndDo({
    about,
    text,
    confirmLabel: t('kit.message.DELETE'),
    action,
    success: { title: t('dashboard.swal.DELETE'), text: removed },
  })

/** Sends back, or takes back, what waits for approval. */
export const rejectItem = (id: string) =>
  removeItem({
    text: t('library.nutrition.valcontent.NOTRETURN'),
    action: () => call('removeItemToValidate', id),
  })

/** Said before the owner's own later changes are taken back by an approval. */
export const takenBack = (id: string) => {
  const item = ItemsToValidate.findOne(id)
  if (!item?.clashes?.length) return undefined
  const parts = new Set(item.clashes.map(path => nameOfPart(item, path)).filter(Boolean))
  const text = t('library.nutrition.valcontent.TAKESBACK', { author: item.ownerName ?? '' })
  return [text, ...parts].join('\n')
}

export const mayApprove = async (question: string, id: string) => {
  const answer = await confirm({
    title: question,
    text: takenBack(id),
    confirmLabel: t('library.nutrition.valcontent.VALIDATEYES'),
    harmless: true,
  })
  return answer === 'confirmed'
}
