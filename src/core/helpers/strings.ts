import { nameOf } from '@/both/people'
import { Clients } from '@/collections'
import { settings } from '@/core/settings'
import { t, type TextKey } from '@/i18n'
import { escapeMarkup } from './markup'

/** Texts of stored codes. A code that the table does not hold has none. */
const wordOf = (keys: Readonly<Record<string, TextKey>>) => (code?: string | null) => {
  const key = code && Object.hasOwn(keys, code) ? keys[code] : undefined
  return key && t(key)
}

export const genderStringHelper = wordOf({
  male: 'clients.clientside.information.MALE',
  man: 'clients.clientside.information.MALE',
  female: 'clients.clientside.information.FEMALE',
  woman: 'clients.clientside.information.FEMALE',
})
export const modeStringHelper = wordOf({
  presential: 'dashboard.nexttasks.PRESENTIAL',
  hybrid: 'dashboard.nexttasks.MIX',
  remote: 'dashboard.nexttasks.ONLINE',
})
export const getSessionTypeString = (type?: string) =>
  t(type === 'face2face' ? 'dashboard.nexttasks.PRESENTIAL' : 'dashboard.nexttasks.ONLINE')
export const typeString = wordOf({
  specific: 'library.nutrition.food.ESPECIFICFOOD',
  supplement: 'library.nutrition.food.SUPLEMENT',
  generic: 'library.nutrition.food.GENERICFOOD',
})
export const intervalString = wordOf({ month: 'dashboard.calendar.MONTH', year: 'cookiespolicy.YEAR' })
export const stripeSubscriptionStatus = (status?: string) =>
  status === 'trialing' ? 'En periodo de prueba' : undefined
export const stripeTransactionType = wordOf({
  charge: 'payments.general.CHARGE',
  payout: 'payments.general.PAYOUT',
})
const transactionWord = wordOf({
  'Subscription creation': 'payments.general.CREATEDSUBSCRIPTION',
  'Subscription update': 'payments.general.UPDATEDSUBSCRIPTION',
  'Payment for Invoice': 'payments.general.PAYEDINVOICE',
  'STRIPE PAYOUT': 'payments.general.STRIPEPAY',
})
export const stripeTransactionDesc = (description?: string) => transactionWord(description) ?? description

/** A status as a coloured chip. */
export interface StatusChip {
  kind: 'ok' | 'neutral' | 'warning' | 'primary'
  text: string
}

const CHIP_CLASSES = {
  ok: 'chip-status-ok size-chip-s chip-s',
  neutral: 'chip-status-neutral size-chip-s chip-s',
  warning: 'chip-status-warning size-chip-s chip-s',
  primary: 'badge badge-primary',
}
export const classesOfChip = ({ kind }: StatusChip) => CHIP_CLASSES[kind]
const asMarkup = (chip: StatusChip) =>
  `<span class="${classesOfChip(chip)}">${escapeMarkup(chip.text)}</span>`

/** A status that the system does not know is shown as the provider names it. */
const unknown = (status = ''): StatusChip => ({ kind: 'warning', text: status })

export const paymentIntentChip = (status?: string): StatusChip => {
  if (status === 'succeeded') return { kind: 'ok', text: 'Correcto' }
  if (status === 'canceled') return { kind: 'neutral', text: 'Cancelado' }
  return status === 'refunded' ? { kind: 'warning', text: 'Reembolsado' } : unknown(status)
}
export const invoiceChip = (status?: string): StatusChip => {
  if (status === 'paid') return { kind: 'ok', text: t('payments.general.PAYEDINVOICEWORD') }
  return status === 'void'
    ? { kind: 'neutral', text: t('payments.general.NULLINVOICEWORD') }
    : unknown(status)
}
export const payoutChip = (status?: string): StatusChip => {
  if (status === 'in_transit') return { kind: 'primary', text: t('payments.traloPaySummary.INTRANSIT') }
  return status === 'paid' ? { kind: 'ok', text: t('payments.traloPaySummary.COMPLETED') } : unknown(status)
}

/** The chips as markup, for printed pages and mails. */
export const stripePaymentIntentStatus = (status?: string) => asMarkup(paymentIntentChip(status))
export const stripeInvoiceStatus = (status?: string) => asMarkup(invoiceChip(status))
export const stripePayoutStatus = (status?: string) => asMarkup(payoutChip(status))

export const currencySymbol = (currency?: string) =>
  settings.currencies?.find(({ name }) => name === currency)?.symbol
export const ctsToEur = (cents: number) => cents / 100
export const gap = (current: number, goal: number) => {
  const difference = Math.round((goal - current) * 100) / 100
  return difference >= 0 ? `+${difference}` : difference
}

export const clientNameAndEmailByStripeCustomer = (customer: string) => {
  const data = Clients.findOne({ 'subscriptionData.stripeCustomer': customer })?.personalData
  return data && [nameOf(data), data.email && `(${data.email})`].filter(Boolean).join(' ')
}

export const appVersion = () => settings.appVersion
