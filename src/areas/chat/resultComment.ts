import type { Client } from '@/both/contract/clients'
import { callQuietly } from '@/core/connection'
import { business, isRole } from '@/core/whoAmI'
import { t } from '@/i18n'

const goesToChat = () => !!business.value?.preferences?.chat?.calEventFeedBackMsg

/** Tells whoever writes a comment on a result who else reads it. */
export const resultCommentHint = () =>
  goesToChat() ? t(`modals.workoutModal.${isRole('client') ? 'TOTRAINER' : 'TOCLIENT'}`) : undefined

/**
 * Writes a comment on a result into the chat, when the business wants to read them there: a client's to whoever
 * looks after the client, a trainer's to the client. `what` names the result; `told` is the comment that it had
 * before, which nobody has to read again. Nobody waits for it.
 */
export const sendResultComment = (client: Client, what: string, comments = '', told?: string) => {
  if (!comments.trim() || comments === told || !goesToChat()) return
  const { collaboratorId, professionalId } = client.subscriptionData
  const carers = collaboratorId?.length ? collaboratorId : [professionalId]
  for (const _to of isRole('client') ? carers : [client._id]) {
    callQuietly('addMessage', {
      _content: `${what}: \n "${comments}"`,
      _to,
      _target: 'clients',
      _isMassive: false,
      _calEventCompleted: true,
    }).catch(console.error)
  }
}
