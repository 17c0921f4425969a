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
  /** Months between two charges, as typed. */
  frecuency: string
  /** The first month costs more: what is typed below counts only while this is on, as for the trial. */
  expensiveMonth: boolean
  productPriceFirstMonth: string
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
const isMore = ({ price, productPriceFirstMonth: first }: PlanValues) =>
  isPrice(first) && Number(first) > Number(price)

export const frequencyFault = ({ frecuency, voucher }: PlanValues) => {
  if (!isFrequency(frecuency)) return t('profileprof.complete.MISSINGFIELDS2')
  const { renewPeriod, renewEveryNumber } = voucher?.renew ?? {}
  const isTooSlow = renewPeriod && Number(renewEveryNumber) > maxNumPeriod(renewPeriod, frecuency)
  return !!isTooSlow && t('modals.newplan.VOUCHERTOOSLOW')
}

/** Of a new plan: once it exists, only its name can be wrong. */
export const planFaultsOf = (values: PlanValues) => ({
  ...faultsOf(values),
  frecuency: frequencyFault(values),
  productPriceFirstMonth: values.expensiveMonth && !isMore(values) && t('modals.newaddon.ALERTEXPENSIVE'),
  trialPeriodNumber:
    values.trialPeriod && !isTrial(values.trialPeriodNumber) && t('modals.modifysubscriptionplan.NUMBERDAYS'),
})

/** What is sold: whatever is switched off, or not right yet, does not count. */
export const termsIn = (values: PlanValues) => ({
  price: isPrice(values.price) ? Number(values.price) : 0,
  frecuency: values.frecuency.trim(),
  trialPeriod:
    values.trialPeriod && isTrial(values.trialPeriodNumber)
      ? Number(values.trialPeriodNumber)
      : (false as const),
  ...(values.expensiveMonth && isMore(values) && { firstMonthExtra: Number(values.productPriceFirstMonth) }),
})

export const newPlanIn = (values: PlanValues): NewPlan => ({
  ...contentIn(values),
  ...termsIn(values),
  taxStripeId: values.taxStripeId,
})

/** For the texts that say what the client will pay. */
export const offerIn = (values: PlanValues, plan?: Plan) => ({
  name: values.name.trim(),
  currency: plan?.currency ?? ownCurrency(),
  ...termsIn(values),
})
