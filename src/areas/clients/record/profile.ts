import { runsOn } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { BODY_WEIGHT, NO_SERVICE, SERVICES } from '@/both/storedWords'
import { formatShortDay } from '@/core/helpers/dateTime'
import { t } from '@/i18n'
import { serviceNames } from '../services'
import { recordText } from './texts'

export const serviceText = ({ services = [NO_SERVICE] }: Client['personalData']) =>
  serviceNames(services.length > 1 ? SERVICES : services)

/**
 * From when on somebody can't use the app any more: what the team has planned goes before what automations want, and they
 * wait for the end of a plan, which has no day as long as it is renewed.
 */
export const archivingDay = (subscription: Client['subscriptionData']) => {
  const { archivedAt, activeUntil, current_period_end: end } = subscription
  if (archivedAt || !activeUntil) return formatShortDay(archivedAt)
  return runsOn(subscription) && !(end && end < activeUntil)
    ? t('modals.editclientprofile.AUTOMATICAFTERPLAN')
    : t('modals.editclientprofile.AUTOMATIC', { day: formatShortDay(activeUntil) })
}

/** The whole years of the time since then. */
export const calculateAge = (birthdate?: Date) => {
  const born = birthdate?.getTime()
  return born ? Math.abs(new Date(Date.now() - born).getUTCFullYear() - 1970) : ''
}

/** What the last check says, also when it has no weight; before the first check, what the client has told. */
export const lastRegisteredWeight = ({ evolution }: Client) => {
  const check = evolution?.checks?.[0]
  if (check) return check.metrics?.[BODY_WEIGHT] ?? ''
  const [first] = evolution?.metrics ?? []
  return first?.id === BODY_WEIGHT ? (first.current ?? '') : ''
}

const QUESTIONS = ['PARQ1', 'PARQ2', 'PARQ3', 'PARQ4', 'PARQ5', 'PARQ6', 'PARQ7'] as const

export const getParqInfo = ({ parQ = [] }: Client['personalData']) =>
  QUESTIONS.slice(0, parQ.length).map((key, index) => ({ question: recordText(key), answer: parQ[index] }))
