/** The values of the form for plans, their errors, and their conversion to a plan. See also `productForm.ts`. */
import type { NewPlan, Plan } from '@/both/contract/products'
import { amountOf } from '@/both/products'
import { maxNumPeriod } from '@/areas/vouchers'
import { t } from '@/i18n'
import {
  contentIn,
  faultsOf,
  isPrice,
  ownCurrency,
  typedAmount,
  valuesOf,
  type ProductValues,
} from './productForm'

export interface PlanValues extends ProductValues {
  /** The months between two payments, as typed. */
  frecuency: string
  /** Whether the first payment is higher. `productPriceFirstMonth` is then its amount. */
  expensiveMonth: boolean
  productPriceFirstMonth: string
  /** Whether the plan starts with a trial. `trialPeriodNumber` is then the number of days. */
  trialPeriod: boolean
  trialPeriodNumber: string
}

export const planValuesOf = (plan?: Plan): PlanValues => ({
  ...valuesOf(plan),
  frecuency: String(plan?.frecuency ?? '1'),
  expensiveMonth: !!plan?.firstMonthExtra,
  productPriceFirstMonth: plan?.firstMonthExtra ? typedAmount(amountOf({ price: plan.firstMonthExtra })) : '',
  trialPeriod: !!plan?.trialPeriod,
  trialPeriodNumber: String(plan?.trialPeriod || ''),
})

const isFrequency = (typed: string) => /^[1-9]\d?$/.test(typed.trim())
const isTrial = (typed: string) => /^[1-9]\d?$/.test(typed.trim()) && Number(typed) <= 90
const isHigherFirstPayment = ({ price, productPriceFirstMonth: first }: PlanValues) =>
  isPrice(first) && Number(first) > Number(price)

export const frequencyFault = ({ frecuency, voucher }: PlanValues) => {
  if (!isFrequency(frecuency)) return t('profileprof.complete.MISSINGFIELDS2')
  const { renewPeriod, renewEveryNumber } = voucher?.renew ?? {}
  const isTooSlow = renewPeriod && Number(renewEveryNumber) > maxNumPeriod(renewPeriod, frecuency)
  return !!isTooSlow && t('modals.newplan.VOUCHERTOOSLOW')
}

/** Returns the error texts of a new plan. In an existing plan, only the name can be invalid. */
export const planFaultsOf = (values: PlanValues) => ({
  ...faultsOf(values),
  frecuency: frequencyFault(values),
  productPriceFirstMonth:
    values.expensiveMonth && !isHigherFirstPayment(values) && t('modals.newaddon.ALERTEXPENSIVE'),
  trialPeriodNumber:
    values.trialPeriod && !isTrial(values.trialPeriodNumber) && t('modals.modifysubscriptionplan.NUMBERDAYS'),
})

/** Returns price, frequency, trial and first payment. Values that are switched off or invalid are left out. */
export const termsIn = (values: PlanValues) => ({
  price: isPrice(values.price) ? Number(values.price) : 0,
  frecuency: values.frecuency.trim(),
  trialPeriod:
    values.trialPeriod && isTrial(values.trialPeriodNumber)
      ? Number(values.trialPeriodNumber)
      : (false as const),
  ...(values.expensiveMonth &&
    isHigherFirstPayment(values) && { firstMonthExtra: Number(values.productPriceFirstMonth) }),
})

export const newPlanIn = (values: PlanValues): NewPlan => ({
  ...contentIn(values),
  ...termsIn(values),
  taxStripeId: values.taxStripeId,
})

/** Returns the data for texts that say what the client will pay, such as `summaryOfPlan`. */
export const offerIn = (values: PlanValues, plan?: Plan) => ({
  name: values.name.trim(),
  currency: plan?.currency ?? ownCurrency(),
  ...termsIn(values),
})
