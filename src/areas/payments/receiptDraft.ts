/** The values of the form for a new receipt, their errors, and their conversion to a receipt. */
import type { Receipt, ReceiptToSave } from '@/both/contract/payments'
import { currencyOf, receiptTotal } from '@/both/receiptSums'
import { usualTax } from '@/both/taxes'
import { today, type Day } from '@/core/helpers/days'
import { business } from '@/core/whoAmI'
import { t } from '@/i18n'

export interface DraftLine {
  name: string
  quantity: string
  price: string
  tax: string
}
/** The values of the form. Numbers are stored as the text that was typed. */
export interface ReceiptDraft {
  clientId?: string
  /** The name of the selected client. */
  clientName?: string
  date: Day
  products: DraftLine[]
  discountName: string
  discount: string
  payMethod: ReceiptToSave['payMethod']
  state: ReceiptToSave['state']
  information: string
}

const ratesOf = (countryCode?: string) => {
  const { percentage } = usualTax(countryCode) ?? {}
  if (percentage === undefined) return []
  return countryCode && countryCode !== 'es' ? [percentage] : [percentage, 4]
}

/**
 * Returns the tax rates to choose from. The first is the default. If the business does not allow other tax rates,
 * returns only the default.
 */
export const getTaxes = () => {
  const { paymentsData, preferences, personalData } = business.value ?? {}
  const known = (paymentsData?.stripeTax ?? []).map(({ name, percentage }) => ({
    label: name,
    value: String(percentage),
  }))
  const usual = ratesOf(personalData?.countryCode).map(rate => ({
    label: `${t('payments.general.VAT')} ${rate}%`,
    value: String(rate),
  }))
  const taxes = [...(known.length ? known : usual), { label: t('modals.newplan.NOIVA'), value: '0' }]
  return preferences?.payments?.modifyTax ? taxes : taxes.slice(0, 1)
}

export const receiptCurrency = () => currencyOf(business.value)

export const newLine = (): DraftLine => ({ name: '', quantity: '1', price: '', tax: getTaxes()[0]!.value })

export const newDraft = (clientId?: string): ReceiptDraft => ({
  clientId,
  date: today(),
  products: [newLine()],
  discountName: '',
  discount: '',
  information: '',
  payMethod: 'cash',
  state: 'pending',
})

/** Completes numbers that were typed as "15." or ".5". */
const completeNumber = (typed: string) => typed.trim().replace(/^\./, '0.').replace(/\.$/, '')

export const faultsOf = ({ name, quantity, price }: DraftLine) => ({
  name: !name.trim() && t('payments.newReceipt.NONAME'),
  quantity: !/^[1-9]\d{0,5}$/.test(quantity.trim()) && t('payments.newReceipt.WHOLE'),
  price:
    !(/^\d{1,7}(\.\d{1,2})?$/.test(completeNumber(price)) && Number(completeNumber(price)) > 0) &&
    t('payments.newReceipt.NOPRICE'),
})
export const isValidLine = (line: DraftLine) => !Object.values(faultsOf(line)).some(Boolean)

export const isValidDiscount = (typed: string) =>
  !typed.trim() ||
  (/^\d{1,3}(\.\d{1,2})?$/.test(completeNumber(typed)) && Number(completeNumber(typed)) <= 100)

export const receiptOf = ({ clientId = '', date, ...draft }: ReceiptDraft): ReceiptToSave => ({
  clientId,
  products: draft.products.map(({ name, quantity, price, tax }) => ({
    name: name.trim(),
    quantity: quantity.trim(),
    price: completeNumber(price),
    tax,
  })),
  disscount: { name: draft.discountName.trim(), value: completeNumber(draft.discount) },
  date: new Date(`${date}T12:00Z`),
  payMethod: draft.payMethod,
  state: draft.state,
  information: draft.information.trim(),
})

/** Returns a preview of the receipt, with the sums that the server will calculate. */
export const previewOf = (draft: ReceiptDraft): Receipt => {
  const receipt = receiptOf(draft)
  const total = receiptTotal(receipt.products, receipt.disscount.value)
  return { ...receipt, _id: '', professionalId: '', total, currency: receiptCurrency() }
}
