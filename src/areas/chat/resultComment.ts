import { business, isRole } from '@/core/whoAmI'
import { t } from '@/i18n'

/** Tells whoever writes a comment on a result who else reads it: the business may want to have it in the chat. */
export const resultCommentHint = () =>
  business.value?.preferences?.chat?.calEventFeedBackMsg
    ? t(`modals.workoutModal.${isRole('client') ? 'TOTRAINER' : 'TOCLIENT'}`)
    : undefined
