import { confirm } from '@/kit/messages'
import { t } from '@/i18n'
import { copyText } from '@/kit/actions/copyText'

/** Says that an invitation has left, and offers its link to be passed on by other ways. */
export const offerLink = async (text: string, address: string) => {
  const answer = await confirm({
    icon: 'success',
    harmless: true,
    title: t('modals.newclient.INVITATIONSEND'),
    text: `${text}:\n\n${address}`,
    confirmLabel: t('modals.newclient.COPYLINK'),
  })
  if (answer === 'confirmed')
    await copyText(address, t('modals.newclient.LINKCOPY'), t('payments.plans.COPYBYHAND'))
}
