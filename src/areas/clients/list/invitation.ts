import type { Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import { useAction } from '@/kit/actions'
import { alertRefusal, confirm } from '@/kit/messages'
import { go } from '@/core/routing'
import { call } from '@/core/connection'
import { t } from '@/i18n'

/** Mails the client the way into the app. */
export const { run: inviteToApp } = useAction(async (client: Client) => {
  await call('sendMailInvitation', { _clientInfo: { _id: client._id }, sendPassword: true })
  const answer = await confirm({
    icon: 'success',
    harmless: true,
    title: t('clients.table.HAVEINVITED') + fullName(client),
    text: t('clients.table.EMAILCLIENT'),
    confirmLabel: t('clients.table.GOTO') + client.personalData.name,
  })
  if (answer === 'confirmed') await go('clientInformation', { clientId: client._id })
}, alertRefusal)
