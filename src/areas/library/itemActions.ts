import { ItemsToValidate } from '@/collections'
import { call } from '@/core/connection'
import { selectByLang } from '@/core/helpers/lang'
import { t } from '@/i18n'
import { nameOfPart } from '@/kit/forms'
import { confirm, showSuccess, type Confirmation } from '@/kit/messages'
import { isHandedInAgain } from './readVersion'

const GIVERS = {
  plan: 'library.givers.PLAN',
  product: 'library.givers.PRODUCT',
  tag: 'library.givers.TAG',
} as const

/** Which subscriptions, products and tags give an item by themselves. */
const textOfGivers = async (itemId: string) => {
  const givers = await call('automaticGivers', itemId)
  const names = givers.map(({ kind, name }) => t(GIVERS[kind], { name })).join(', ')
  return names && t('library.givers.TEXT', { givers: names })
}

interface Deed extends Confirmation {
  action: () => Promise<unknown>
}

/**
 * Asks about what was handed in, and tells whether it was done. The question is over when a newer version has come
 * while it stood there: that refusal is thrown, for who has asked to show the newer one.
 */
export const askOfVersion = async ({ action, ...question }: Deed) => {
  let newer: unknown
  const answer = await confirm({
    ...question,
    action: () =>
      action().catch(error => {
        if (!isHandedInAgain(error)) throw error
        newer = error
      }),
  })
  if (newer) throw newer
  return answer === 'confirmed'
}

interface Removal {
  id: string
  /** Automations may give it. */
  isGiven?: boolean
  /** Its name. */
  about?: string
  text: string
  /** What is said afterwards. */
  removed?: string
  /** `version` tells which changed version is known to go with it. */
  action: (version: Date | null) => Promise<unknown>
}

const textOfWaiting = (author: string, isAskedAgain: boolean) =>
  t(`library.nutrition.valcontent.${isAskedAgain ? 'NEWERGOESWITHIT' : 'GOESWITHIT'}`, { author })

/** Asks before an item leaves its library, and again when a changed version has been handed in meanwhile. */
export const removeItem = async (removal: Removal, isAskedAgain = false): Promise<boolean> => {
  const { id, isGiven, about, text, removed, action } = removal
  const [waiting, givers] = await Promise.all([call('waitingVersion', id), isGiven && textOfGivers(id)])
  const lost = waiting && textOfWaiting(waiting.ownerName, isAskedAgain)
  try {
    const isDone = await askOfVersion({
      about,
      text: [lost, text, givers].filter(Boolean).join('\n\n'),
      confirmLabel: t('kit.message.DELETE'),
      action: () => action(waiting?.handedInAt ?? null),
    })
    if (isDone) showSuccess(t('dashboard.swal.DELETE'), removed)
    return isDone
  } catch (error) {
    if (!isHandedInAgain(error)) throw error
    return removeItem(removal, true)
  }
}

/** Sends back, or takes back, what waits for approval: the version that was read, or else the latest one. */
export const rejectItem = async (id: string, version = ItemsToValidate.findOne(id)?.handedInAt ?? null) => {
  const isDone = await askOfVersion({
    about: selectByLang(ItemsToValidate.findOne(id)?.name),
    text: t('library.nutrition.valcontent.NOTRETURN'),
    confirmLabel: t('kit.message.DELETE'),
    action: () => call('removeItemToValidate', id, version),
  })
  if (isDone) showSuccess(t('dashboard.swal.DELETE'))
  return isDone
}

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
