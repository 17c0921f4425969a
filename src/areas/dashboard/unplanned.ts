import type { UnplannedClient } from '@/both/contract/dashboard'
import { NUTRITION, TRAINING } from '@/both/storedWords'
import { t } from '@/i18n'

const lacks = ({ personalData, noTasks }: UnplannedClient, service: string) =>
  noTasks.includes(service) && !!personalData.services?.includes(service)

/** Returns the clients who have no tasks for at least one of the chosen `services`. */
export const unplannedFor = (clients: readonly UnplannedClient[], services: readonly string[]) => {
  if (!services.length) return clients
  const found = clients.filter(client => services.some(service => lacks(client, service)))
  if (services.length === 1) return found
  return found.sort((one, other) => (one.createdAt?.getTime() ?? 0) - (other.createdAt?.getTime() ?? 0))
}

/** Names the services for which the client has no tasks. */
export const missingServices = (client: UnplannedClient) => {
  const { services = [] } = client.personalData
  if (!services.includes(TRAINING) && !services.includes(NUTRITION))
    return t('modals.editclientprofile.NOSERVICE')
  return [
    lacks(client, TRAINING) && t('modals.editclientprofile.TRAINNING'),
    lacks(client, NUTRITION) && t('generalwords.NUTRY'),
  ]
    .filter(Boolean)
    .join(', ')
}
