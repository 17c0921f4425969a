import type { Receipt, ReceiptLine, ReceiptState } from '@/both/contract/payments'
import { nameOf } from '@/both/people'
import { Clients } from '@/collections'
import { formatAmount } from '@/core/helpers/money'
import type { StatusChip } from '@/core/helpers/strings'
import { t, type TextKey } from '@/i18n'

export const clientName = (clientId: string) => nameOf(Clients.findOne(clientId)?.personalData)

export const productName = (products: readonly ReceiptLine[]) =>
  products.length > 1 ? t('payments.general.MULTIPLEPRODUCTS') : (products[0]?.name ?? '')

export const money = (amount: number | string, { currency }: Pick<Receipt, 'currency'>) =>
  formatAmount(amount, currency)

export const stateText = (state: ReceiptState) =>
  t(state === 'payed' ? 'payments.general.PAYED' : 'payments.general.PENDING')
export const stateChip = (state: ReceiptState): StatusChip => ({
  kind: state === 'payed' ? 'ok' : 'warning',
  text: stateText(state),
})

const PAY_METHODS: Record<string, TextKey> = {
  bankCard: 'payments.resume.BANKCARD',
  transfer: 'payments.resume.BANKTRANSFER',
  bizum: 'payments.resume.BIZUM',
  cash: 'payments.resume.CASH',
  paypal: 'payments.resume.PAYPAL',
}
export const methodType = (payMethod: string) =>
  Object.hasOwn(PAY_METHODS, payMethod) ? t(PAY_METHODS[payMethod]!) : ''

const round = (amount: number) => Math.round(amount * 100) / 100

export const lineAmount = ({ quantity, price }: ReceiptLine) => round(Number(quantity) * Number(price))
export const lineRate = ({ tax }: Pick<Receipt, 'tax'>, line: ReceiptLine) => tax?.value || line.tax || '0'

/** All lines, before the discount. */
export const subtotal = (products: readonly ReceiptLine[]) =>
  products.reduce((sum, line) => sum + lineAmount(line), 0)
