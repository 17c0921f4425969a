import type { Client } from '@/both/contract/core'
import { alertMessage, confirm, reasonOf } from '@/core/kit/messages'
import { go } from '@/core/routing'
import { call } from '@/core/server'
import { t } from '@/i18n'
import { fullName } from './people'

/** Mails the client the way into the app. */
export const inviteToApp = async (client: Client) => {
  try {
    await call('sendMailInvitation', { _clientInfo: { _id: client._id }, sendPassword: true })
  } catch (error) {
    return alertMessage(reasonOf(error), undefined, 'error')
  }
  const answer = await confirm({
    icon: 'success',
    harmless: true,
    title: t('clients.table.HAVEINVITED') + fullName(client),
    text: t('clients.table.EMAILCLIENT'),
    cancelLabel: t('clients.table.CLOSE'),
    confirmLabel: t('clients.table.GOTO') + client.personalData.name,
  })
  if (answer === 'confirmed') await go('clientInformation', { clientId: client._id })
}
