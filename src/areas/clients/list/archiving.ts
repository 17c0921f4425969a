import {
  hasSubscription,
  hasTimeLeft,
  isChargedBefore,
  paidUntil,
  waitsForService,
  willBeCharged,
  willRenew,
} from '@/both/clientSubscription'
import type { ArchivedClient, Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import { notCancelAtPeriodEnd } from '@/areas/subscriptions'
import { Clients } from '@/collections'
import { withQuestionWords, askAndDo, confirm, showError, showSuccess } from '@/kit/messages'
import { call, callQuietly, countAsShown } from '@/core/connection'
import { formatDayInText } from '@/core/helpers/dateTime'
import { sessionKey } from '@/core/session'
import { isRole, permissions } from '@/core/whoAmI'
import { t } from '@/i18n'

export const archivedClients = sessionKey<ArchivedClient[]>('archivedClients')
countAsShown('Clients', () => archivedClients.value)

export const fetchArchivedClients = async () => {
  try {
    archivedClients.set(await callQuietly('getClientArchived'))
  } catch (error) {
    showError(error)
  }
}

type Subscriber = Pick<Client, 'subscriptionData'>

/**
 * Whether the user may archive the client. Archiving cancels a running subscription, so the user then also needs the
 * permission for plans.
 */
export const mayArchive = ({ subscriptionData }: Subscriber) =>
  permissions.value.editUserInfo &&
  (permissions.value.accessPlanAndProducts || !willBeCharged(subscriptionData))

/** Returns the question to ask again if the client's data has changed since the first confirmation. */
const currentQuestion = (client: Client) => {
  const latest = Clients.findOne(client._id) ?? client
  return archivingQuestion(latest, {}) ?? { about: fullName(latest), confirmLabel: t('clients.table.DELETE') }
}
const archive = async (client: Client) => {
  await withQuestionWords(
    () => currentQuestion(client),
    () => call('archiveClient', { clientId: client._id }),
  )
  const archived = t('clients.table.ARCHIVED', { name: fullName(client) })
  showSuccess(archived, isRole('professional') ? undefined : t('clients.table.OWNERREACTIVATES'))
}

/**
 * Returns a sentence about the running subscription, which is canceled when the client is archived. If the client is
 * archived on a later day (`plannedDay`), another payment may be charged before this day.
 */
const subscriptionEndText = ({ current_period_end: end }: Client['subscriptionData'], plannedDay?: Date) => {
  if (!plannedDay) return t('dashboard.swal.CANCELSUBSCRIPTION')
  const isCharged = !end || isChargedBefore(plannedDay, end)
  return t(`dashboard.swal.${isCharged ? 'CHARGEDUNTIL' : 'CANCELSTHEN'}`, {
    day: formatDayInText(plannedDay),
  })
}

/**
 * Returns the question to ask before a client is archived, now or on the day `plannedDay`. The question names what the
 * client would lose, such as a running subscription or booked sessions. Returns undefined if nothing would be lost.
 */
export const archivingQuestion = (
  { subscriptionData: stored, personalData }: Subscriber & Partial<Client>,
  { plannedDay, bookedSessions: count = 0 }: { plannedDay?: Date; bookedSessions?: number },
) => {
  // Example clients are active, but have no plan.
  const subscriptionData = personalData?.demo ? { ...stored, status: 'activeGuest' as const } : stored
  const at = plannedDay ?? new Date()
  if (!hasTimeLeft(subscriptionData, at) && !count) return undefined
  const isRunning = willRenew(subscriptionData)
  const paid = paidUntil(subscriptionData, at)
  const when = plannedDay
    ? t('dashboard.swal.ONDAY', { day: formatDayInText(plannedDay) })
    : t('dashboard.swal.ATONCE')
  const lossText = waitsForService(subscriptionData)
    ? t('dashboard.swal.LOSESWAITING', { when })
    : paid
      ? t('dashboard.swal.LOSESPAID', { when, date: formatDayInText(paid) })
      : isRunning && t('dashboard.swal.LOSESACCESS', { when })
  const bookedText = count && t(`dashboard.swal.${count === 1 ? 'LOSESPLACE' : 'LOSESPLACES'}`, { count })
  return {
    title: t(`dashboard.swal.${isRunning ? 'SUBSCRIPTION' : lossText ? 'STILLPAID' : 'STILLBOOKED'}`),
    text: [lossText, bookedText, isRunning && subscriptionEndText(subscriptionData, plannedDay)]
      .filter(Boolean)
      .join('\n\n'),
    confirmLabel: t(isRunning && !plannedDay ? 'dashboard.swal.CANCELANDARCHIVE' : 'clients.table.DELETE'),
  }
}

export const archiveClientGeneric = async (clientId: string) => {
  const bookedSessions = await call('countPlacesToCome', clientId)
  const client = Clients.findOne(clientId)
  if (!client?.subscriptionData) return
  const question = archivingQuestion(client, { bookedSessions })
  if (question) await confirm({ ...question, action: () => archive(client) })
  else await archive(client)
}

export const deleteClient = (client: ArchivedClient) =>
  askAndDo({
    icon: 'error',
    about: fullName(client),
    text: t('dashboard.swal.ACTION'),
    textWithNews: t('dashboard.swal.LOSESPLAN'),
    confirmLabel: t('kit.message.DELETE'),
    action: () => callQuietly('deleteClient', client._id),
    success: { title: t('clients.table.DELETECLIENT') },
  })

export const reactivateClient = async (client: ArchivedClient) => {
  await call('reactivateClient', client._id)
  const title = t('clients.table.REACTIVATED', { name: fullName(client) })
  const { status, cancel_at_period_end: isEnding } = client.subscriptionData
  if (!isEnding && status !== 'canceled') return showSuccess(title)
  const canKeepSubscription =
    isEnding && hasSubscription(client.subscriptionData) && permissions.value.accessPlanAndProducts
  const keepButton = { label: t('clients.managesubs.NOCANCEL'), run: () => notCancelAtPeriodEnd(client) }
  showSuccess(title, t('clients.table.STAYSCANCELLED'), canKeepSubscription ? keepButton : undefined)
}
