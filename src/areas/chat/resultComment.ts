import { hasNoMessagesLeft, messagesLeftOf } from '@/both/chatLimits'
import { business, client, isRole } from '@/core/whoAmI'
import { t } from '@/i18n'

/**
 * Returns a hint for the comment on a result: whether the comment also appears in the chat, and counts as a message.
 * Returns undefined if the business does not copy comments to the chat.
 */
export const resultCommentHint = () => {
  if (!business.value?.preferences?.chat?.calEventFeedBackMsg) return undefined
  if (!isRole('client')) return t('modals.workoutModal.TOCLIENT')
  const limits = [client.value?.subscriptionData.configChat, business.value] as const
  if (hasNoMessagesLeft(...limits)) return t('modals.workoutModal.NOTINCHAT')
  return t(`modals.workoutModal.${messagesLeftOf(...limits) === undefined ? 'TOTRAINER' : 'ASMESSAGE'}`)
}
