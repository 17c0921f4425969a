import { showSuccess } from '@/kit/messages'
import { t } from '@/i18n'
import { copyText } from '@/kit/actions/copyText'

/** Says that the invitation was sent, and offers to copy its link. */
export const offerLink = (text: string, address: string) =>
  showSuccess(t('modals.newclient.INVITATIONSEND'), `${text}.`, {
    label: t('modals.newclient.COPYLINK'),
    run: () => copyText(address, t('modals.newclient.LINKCOPY'), t('payments.plans.COPYBYHAND')),
  })
