import { isRunningAt } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { BODY_WEIGHT, NO_SERVICE, SERVICES } from '@/both/storedWords'
import { formatShortDay } from '@/core/helpers/dateTime'
import { t } from '@/i18n'
import { serviceNames } from '../services'
import { recordText } from './texts'

export const serviceText = ({ services = [NO_SERVICE] }: Client['personalData']) =>
  serviceNames(services.length > 1 ? SERVICES : services)

/**
 * Returns the day on which the client will be archived, as a text. A day that the team has chosen (`archivedAt`) takes
 * priority over the day of an automation (`activeUntil`). If the automation waits for the end of the plan, the text
 * says this instead of a day.
 */
export const archivingDay = (subscription: Client['subscriptionData']) => {
  const { archivedAt, activeUntil } = subscription
  if (archivedAt || !activeUntil) return formatShortDay(archivedAt)
  return isRunningAt(subscription, activeUntil)
    ? t('modals.editclientprofile.AUTOMATICAFTERPLAN')
    : t('modals.editclientprofile.AUTOMATIC', { day: formatShortDay(activeUntil) })
}

/** Returns the age in whole years. */
export const calculateAge = (birthdate?: Date) => {
  const born = birthdate?.getTime()
  return born ? Math.abs(new Date(Date.now() - born).getUTCFullYear() - 1970) : ''
}

/**
 * Returns the weight of the latest progress check, or an empty text if this check has no weight. Before the first
 * check, returns the weight that was entered when the client was added.
 */
export const lastRegisteredWeight = ({ evolution }: Client) => {
  const check = evolution?.checks?.[0]
  if (check) return check.metrics?.[BODY_WEIGHT] ?? ''
  const [first] = evolution?.metrics ?? []
  return first?.id === BODY_WEIGHT ? (first.current ?? '') : ''
}

const QUESTIONS = ['PARQ1', 'PARQ2', 'PARQ3', 'PARQ4', 'PARQ5', 'PARQ6', 'PARQ7'] as const

export const getParqInfo = ({ parQ = [] }: Client['personalData']) =>
  QUESTIONS.slice(0, parQ.length).map((key, index) => ({ question: recordText(key), answer: parQ[index]! }))
