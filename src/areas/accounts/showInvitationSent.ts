import { showSuccess } from '@/kit/messages'
import { t } from '@/i18n'
import { copyText } from '@/kit/actions/copyText'

/** Shows that an invitation was sent, with a button that copies its link. */
export const showInvitationSent = (text: string, address: string) =>
  showSuccess(t('modals.newclient.INVITATIONSEND'), `${text}.`, {
    label: t('modals.newclient.COPYLINK'),
    run: () => copyText(address, t('modals.newclient.LINKCOPY'), t('payments.plans.COPYBYHAND')),
  })
