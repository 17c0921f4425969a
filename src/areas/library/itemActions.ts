import { ItemsToValidate } from '@/collections'
import { call } from '@/core/connection'
import { selectByLang } from '@/core/helpers/lang'
import { role } from '@/core/whoAmI'
import { t } from '@/i18n'
import { nameOfPart } from '@/kit/forms'
import { confirm, showSuccess, type Confirmation } from '@/kit/messages'
import { isHandedInAgain } from './readVersion'

const GIVERS = {
  plan: 'library.givers.PLAN',
  product: 'library.givers.PRODUCT',
  tag: 'library.givers.TAG',
} as const

/** Returns a text with the subscriptions, products and tags that give the item to clients automatically. */
const giversText = async (itemId: string) => {
  const givers = await call('automaticGivers', itemId)
  const names = givers.map(({ kind, name }) => t(GIVERS[kind], { name })).join(', ')
  return names && t('library.givers.TEXT', { givers: names })
}

interface ConfirmedAction extends Confirmation {
  action: () => Promise<unknown>
}

/**
 * Asks for confirmation, then runs the action. Returns whether the user has confirmed. If the server refuses the action
 * because the item's author has submitted a newer version, closes the confirmation and throws the error, so that the
 * caller can show the newer version.
 */
export const confirmForVersion = async ({ action, ...question }: ConfirmedAction) => {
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
  /** True if subscriptions, products or tags can give this kind of item to clients automatically. */
  isGiven?: boolean
  /** The name of the item. */
  about?: string
  text: string
  /** The message that is shown after the item was removed. */
  removed?: string
  /**
   * Deletes the item, together with a changed version that waits for approval. `version` is the date of this changed
   * version, or null if there is no such version.
   */
  action: (version: Date | null) => Promise<unknown>
}

const waitingVersionText = (author: string, isAskedAgain: boolean) =>
  t(`library.nutrition.valcontent.${isAskedAgain ? 'NEWERGOESWITHIT' : 'GOESWITHIT'}`, { author })

/**
 * Asks for confirmation and removes an item from the library. Asks again if the author has submitted a changed version
 * while the confirmation was open. Returns whether the item was removed.
 */
export const removeItem = async (removal: Removal, isAskedAgain = false): Promise<boolean> => {
  const { id, isGiven, about, text, removed, action } = removal
  const [waiting, givers] = await Promise.all([call('waitingVersion', id), isGiven && giversText(id)])
  const lost = waiting && waitingVersionText(waiting.ownerName, isAskedAgain)
  try {
    const isDone = await confirmForVersion({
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

/**
 * Removes an item from the approval queue: the owner of the team rejects it, or its author withdraws it. `version` is
 * the date of the version that the user has seen. Default: the newest version.
 */
export const rejectItem = async (id: string, version = ItemsToValidate.findOne(id)?.handedInAt ?? null) => {
  const isOwner = role.value === 'professional'
  const isDone = await confirmForVersion({
    about: selectByLang(ItemsToValidate.findOne(id)?.name),
    text: t('library.nutrition.valcontent.NOTRETURN'),
    confirmLabel: t(isOwner ? 'kit.message.DELETE' : 'modals.viewexercise.WITHDRAW'),
    action: () => call('removeItemToValidate', id, version),
  })
  if (isDone) showSuccess(t(isOwner ? 'dashboard.swal.DELETE' : 'modals.viewexercise.WITHDRAWN'))
  return isDone
}

/** Returns a warning if approving the item would undo newer changes by the owner of the team. */
const lostChangesWarning = (id: string) => {
  const item = ItemsToValidate.findOne(id)
  if (!item?.clashes?.length) return undefined
  const parts = new Set(item.clashes.map(path => nameOfPart(item, path)).filter(Boolean))
  const text = t('library.nutrition.valcontent.TAKESBACK', { author: item.ownerName ?? '' })
  return [text, ...parts].join('\n')
}

/** Returns the text of the question before an item is approved. */
export const approvalText = (id: string) => {
  const { type, replaces } = ItemsToValidate.findOne(id) ?? {}
  const mayHaveFollowers = type === 'programs' && replaces
  return [lostChangesWarning(id), mayHaveFollowers && t('library.nutrition.valcontent.FOLLOWERSKEEP')]
    .filter(Boolean)
    .join('\n\n')
}

export const confirmApproval = async (question: string, id: string) => {
  const answer = await confirm({
    title: question,
    text: approvalText(id),
    confirmLabel: t('library.nutrition.valcontent.VALIDATEYES'),
    harmless: true,
  })
  return answer === 'confirmed'
}
