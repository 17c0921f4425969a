import { showSuccess } from '@/kit/messages'
import { t } from '@/i18n'
import { copyText } from '@/kit/actions/copyText'

/** Says that an invitation has left, and offers its link to be passed on by other ways. */
export const offerLink = (text: string, address: string) =>
  showSuccess(t('modals.newclient.INVITATIONSEND'), `${text}.`, {
    label: t('modals.newclient.COPYLINK'),
    run: () => copyText(address, t('modals.newclient.LINKCOPY'), t('payments.plans.COPYBYHAND')),
  })
