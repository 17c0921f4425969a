import { ItemsToValidate } from '@/collections'
import { call } from '@/core/connection'
import { t } from '@/i18n'
import { nameOfPart } from '@/kit/forms'
import { askAndDo, confirm } from '@/kit/messages'

const GIVERS = {
  plan: 'library.givers.PLAN',
  product: 'library.givers.PRODUCT',
  tag: 'library.givers.TAG',
} as const

/** Adds to the question about an item which subscriptions, products and tags give it by themselves. */
const withGivers = async (text: string, itemId: string) => {
  const givers = await call('automaticGivers', itemId)
  const names = givers.map(({ kind, name }) => t(GIVERS[kind], { name })).join(', ')
  return names ? `${text}\n\n${t('library.givers.TEXT', { givers: names })}` : text
}

interface Removal {
  /** Named where automations may give it. */
  givenId?: string
  /** Its name. */
  about?: string
  text: string
  /** What is said afterwards. */
  removed?: string
  action: () => Promise<unknown>
}

/** Asks before an item leaves its library. */
export const removeItem = async ({ givenId, about, text, removed, action }: Removal) =>
  askAndDo({
    about,
    text: givenId ? await withGivers(text, givenId) : text,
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
