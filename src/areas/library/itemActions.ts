import { call } from '@/core/connection'
import { t } from '@/i18n'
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

export const mayApprove = async (question: string) => {
  const answer = await confirm({
    title: question,
    confirmLabel: t('library.nutrition.valcontent.VALIDATEYES'),
    harmless: true,
  })
  return answer === 'confirmed'
}
