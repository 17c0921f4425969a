import { hasNoMessagesLeft } from '@/both/chatLimits'
import { business, client, isRole } from '@/core/whoAmI'
import { t } from '@/i18n'

/** Tells whoever writes a comment on a result who else reads it: the business may want to have it in the chat. */
export const resultCommentHint = () => {
  if (!business.value?.preferences?.chat?.calEventFeedBackMsg) return undefined
  if (!isRole('client')) return t('modals.workoutModal.TOCLIENT')
  const isKeptBack = hasNoMessagesLeft(client.value?.subscriptionData.configChat, business.value)
  return t(`modals.workoutModal.${isKeptBack ? 'NOTINCHAT' : 'TOTRAINER'}`)
}
