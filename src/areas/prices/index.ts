/** Formats prices, trials and coupons as text. The examples show the Spanish texts. */
import type { PurchasedAddon } from '@/both/contract/clients'
import type { Addon, Coupon, Plan } from '@/both/contract/products'
import { amountOf } from '@/both/products'
import { formatShortDay } from '@/core/helpers/dateTime'
import type { Day } from '@/core/helpers/days'
import { formatAmount, formatCents } from '@/core/helpers/money'
import { formatNumber } from '@/core/helpers/numbers'
import { t } from '@/i18n'
export const trialText = (count: number) =>
  t(count === 1 ? 'dashboard.topnavbar.DAYSOFPROOFSIMPLE' : 'dashboard.topnavbar.DAYSOFPROOFSIMPLE_plural', {
    count,
  })

/** Formats a number of months: "1 mes", "3 meses". */
export const monthsText = (months: string | number) =>
  `${months} ${t(Number(months) === 1 ? 'cookiespolicy.MONTH' : 'cookiespolicy.MONTHS')}`

/** Formats a number of months for use after the word "every": "mes", "3 meses". */
export const intervalText = (months: string | number) =>
  Number(months) === 1 ? t('cookiespolicy.MONTH') : monthsText(months)

export const productPrice = ({ price, currency }: Pick<Plan | Addon, 'price' | 'currency'>) =>
  formatAmount(amountOf({ price }), currency)

/** The price as buyers read it: "60,00 € el primer pago y después 49,90 € al mes", "120,00 € cada 3 meses". */
export const buyersPrice = (plan: Omit<Terms, 'trialPeriod'>) => {
  const { currency, frecuency, firstMonthExtra: first } = plan
  const atFirst = first ? `${formatAmount(first, currency)} ${t('clients.clientside.FIRSTMONTHAND')} ` : ''
  return `${atFirst}${productPrice(plan)} ${frequencyText(frecuency)}`
}

/** The price in the trainer's list of plans: "49,90 € (60,00 € el primer pago) - 14 días de prueba". */
export const planPrice = (plan: Plan) => {
  const { currency, firstMonthExtra: first, trialPeriod } = plan
  return [
    productPrice(plan),
    first && `(${formatAmount(first, currency)} ${t('modals.newaddon.FIRSTMONTHSHORT')})`,
    trialPeriod && `- ${trialText(trialPeriod)}`,
  ]
    .filter(Boolean)
    .join(' ')
}

type Terms = Pick<Plan, 'currency' | 'frecuency' | 'trialPeriod'> & {
  price: number | string
  firstMonthExtra?: number | string | null
}

/** Says what the client will pay for a plan. Shown in the dialog that edits the plan. */
export const summaryOfPlan = ({ price, currency, frecuency, firstMonthExtra, trialPeriod }: Terms) => {
  const values = { price: formatAmount(price, currency), number: intervalText(frecuency) }
  const pays = firstMonthExtra
    ? t('modals.newaddon.CLIENTPAY', {
        ...values,
        expensivePrice: formatAmount(firstMonthExtra, currency),
      })
    : t('modals.newplan.CLIENTPAY', values)
  return trialPeriod ? `${pays} - ${trialText(trialPeriod)}` : pays
}

/**
 * The question that the trainer confirms before a plan is created. The text warns that most of the plan cannot be
 * changed afterwards.
 */
export const questionOfPlan = ({
  name,
  price,
  currency,
  frecuency,
  firstMonthExtra,
}: Terms & { name: string }) => {
  const values = { name, price: formatAmount(price, currency), frecuency: intervalText(frecuency) }
  if (!firstMonthExtra)
    return `${t('modals.newaddon.CREATENOEXTRA', values)}\n\n${t('modals.newaddon.REMEMBERNOEXTRA')}`
  const expensivePrice = formatAmount(firstMonthExtra, currency)
  const pays = t('modals.newaddon.CREATEXTRA', { ...values, expensivePrice })
  return `${pays}\n\n${t('modals.newaddon.REMEMBERSWALEXTRA')}`
}

/** Says for how long a coupon applies: "en el primer pago", "durante 3 meses". */
export const durationText = ({ duration, duration_in_months: months }: Coupon) => {
  if (duration === 'forever') return t('clients.managesubs.FOREVER')
  if (duration === 'once') return t('clients.managesubs.ONCE')
  const unit = t(months === 1 ? 'clients.managesubs.COUTE' : 'clients.managesubs.COUTES')
  return `${t('clients.managesubs.DISCOUNTDURING')} ${months} ${unit}`
}

const discountText = ({ amount_off: cents, percent_off: percentage, currency }: Coupon) =>
  cents ? formatCents(cents, currency) : `${formatNumber(percentage ?? 0)}%`

/** Describes a coupon: "12,50 € en el primer pago", "20% durante 3 meses". */
export const couponText = (coupon: Coupon) => `${discountText(coupon)} ${durationText(coupon)}`

/**
 * Like `couponText`, for a coupon of a running subscription. A coupon for a single payment applies to the next payment:
 * "20% en el próximo pago".
 */
export const runningCouponText = (coupon: Coupon) =>
  coupon.duration === 'once'
    ? `${discountText(coupon)} ${t('clients.managesubs.NEXTONE')}`
    : couponText(coupon)

/** Says how often a price is paid, for use after the price: "al mes", "cada 3 meses". */
export const frequencyText = (months: string | number) =>
  Number(months) === 1 ? t('modals.newclient.EACHMONTHS') : `${t('landingpage.EACH')} ${monthsText(months)}`

/** The paid price, and the coupon if there was one: "24,00 € (OTOÑO20)". */
export const paidPrice = ({ price, newPrice, coupon, currency }: PurchasedAddon) =>
  newPrice === undefined
    ? formatAmount(price, currency)
    : `${formatAmount(newPrice, currency)} (${coupon?.id})`

/** Says when the client bought an add-on: "Comprado el 24/12/2026". `day` is the date on the invoice. */
export const boughtOn = ({ day, createdAt }: PurchasedAddon) =>
  `${t('clients.clientside.information.products.BUYDATE')} ${formatShortDay((day as Day | undefined) ?? createdAt)}`
