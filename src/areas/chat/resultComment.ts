import { hasNoMessagesLeft } from '@/both/chatLimits'
import { business, client, isRole } from '@/core/whoAmI'
import { t } from '@/i18n'

/** Says who else can read a comment on a result. Undefined unless the business copies such comments to the chat. */
export const resultCommentHint = () => {
  if (!business.value?.preferences?.chat?.calEventFeedBackMsg) return undefined
  if (!isRole('client')) return t('modals.workoutModal.TOCLIENT')
  const isKeptBack = hasNoMessagesLeft(client.value?.subscriptionData.configChat, business.value)
  return t(`modals.workoutModal.${isKeptBack ? 'NOTINCHAT' : 'TOTRAINER'}`)
}
