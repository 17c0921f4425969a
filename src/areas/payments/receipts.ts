import type { Receipt, ReceiptLine, ReceiptState, ReceiptToSave } from '@/both/contract/payments'
import { nameOf } from '@/both/people'
import { lineCents, receiptSubtotal, receiptTax } from '@/both/receiptSums'
import { Clients } from '@/collections'
import { formatAmount } from '@/core/helpers/money'
import { formatNumber } from '@/core/helpers/numbers'
import type { StatusChip } from '@/kit/statusChip'
import { t, type TextKey } from '@/i18n'

export const clientName = (clientId: string) => nameOf(Clients.findOne(clientId)?.personalData)
/** Returns the name that is stored in the receipt, because the client may have another name now. */
export const payerName = ({ payer, clientId }: Pick<Receipt, 'payer' | 'clientId'>) =>
  payer?.name || clientName(clientId)

export const productName = (products: readonly ReceiptLine[]) =>
  products.length > 1 ? t('payments.general.MULTIPLEPRODUCTS') : (products[0]?.name ?? '')

export const formatMoney = (amount: number | string, { currency }: Pick<Receipt, 'currency'>) =>
  formatAmount(amount, currency)

export const stateText = (state: ReceiptState) =>
  t(state === 'payed' ? 'payments.general.PAYED' : 'payments.general.PENDING')
export const stateChip = (state: ReceiptState): StatusChip => ({
  kind: state === 'payed' ? 'ok' : 'warning',
  text: stateText(state),
})

const PAY_METHODS: Record<ReceiptToSave['payMethod'], TextKey> = {
  cash: 'payments.resume.CASH',
  transfer: 'payments.resume.BANKTRANSFER',
  bizum: 'payments.resume.BIZUM',
  bankCard: 'payments.resume.BANKCARD',
  paypal: 'payments.resume.PAYPAL',
}
const isPayMethod = (method: string): method is ReceiptToSave['payMethod'] =>
  Object.hasOwn(PAY_METHODS, method)
export const methodType = (payMethod: string) => (isPayMethod(payMethod) ? t(PAY_METHODS[payMethod]) : '')
export const payMethods = () =>
  Object.keys(PAY_METHODS)
    .filter(isPayMethod)
    .map(value => ({ value, label: methodType(value) }))

export const lineAmount = (line: ReceiptLine) => lineCents(line) / 100
export const lineRate = ({ tax }: Pick<Receipt, 'tax'>, line: ReceiptLine) => tax?.value || line.tax || '0'

/** Formats a percentage in the user's language, for example "12,5%". */
export const percentText = (value: string) => `${formatNumber(value)}%`

/** The sum of all lines, without discount and tax. */
export const subtotal = ({ products, tax }: Pick<Receipt, 'products' | 'tax'>) =>
  receiptSubtotal(products, tax?.value)
export const taxAmount = ({ products, tax, disscount }: Pick<Receipt, 'products' | 'tax' | 'disscount'>) =>
  receiptTax(products, disscount?.value, tax?.value)
