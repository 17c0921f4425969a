import type { Client } from '@/both/contract/clients'
import { fixCapitals, fullName } from '@/both/people'
import { useAction } from '@/kit/actions'
import { showSuccess } from '@/kit/messages'
import { go } from '@/core/routing'
import { call } from '@/core/connection'
import { t } from '@/i18n'

/** Sends the client an email with access to the app. */
export const { run: inviteToApp } = useAction(async (client: Client) => {
  await call('sendMailInvitation', { _clientInfo: { _id: client._id }, sendPassword: true })
  showSuccess(t('clients.table.HAVEINVITED', { name: fullName(client) }), t('clients.table.EMAILCLIENT'), {
    label: t('clients.table.GOTO', { name: fixCapitals(client.personalData.name) }),
    run: () => go('clientInformation', { clientId: client._id }),
  })
})
