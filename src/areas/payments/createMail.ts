import type { Receipt } from '@/both/contract/payments'
import { formatShortDay } from '@/core/helpers/dateTime'
import { storedDay } from '@/core/helpers/days'
import { formatNumber, percentSign } from '@/core/helpers/numbers'
import { escapeMarkup } from '@/both/escapeMarkup'
import { t } from '@/i18n'
import {
  lineAmount,
  lineRate,
  methodType,
  formatMoney,
  payerName,
  percentText,
  stateText,
  subtotal,
  taxAmount,
} from './receipts'

const CELL = 'border-bottom:1px solid #dfe4ea;padding:8px 10px 8px 0;text-align:left'

const cells = (tag: 'th' | 'td', texts: string[]) =>
  `<tr>${texts
    .map(
      (text, at) =>
        `<${tag} style="${at ? `${CELL};white-space:nowrap` : CELL}">${escapeMarkup(text)}</${tag}>`,
    )
    .join('')}</tr>`

const productTable = (receipt: Receipt) => {
  const amounts = (['QUANTITY', 'PRICE', 'VAT', 'AMOUNT'] as const).map(key => t(`payments.general.${key}`))
  const rows = receipt.products.map(line =>
    cells('td', [
      line.name,
      line.quantity,
      formatMoney(line.price, receipt),
      `${formatNumber(lineRate(receipt, line))}${percentSign.value}`,
      formatMoney(lineAmount(line), receipt),
    ]),
  )
  const table = [cells('th', [t('leads.PRODUCT'), ...amounts]), ...rows].join('')
  return `<div style="overflow-x:auto"><table style="border-collapse:collapse;margin:16px 0;font-size:13px">${table}</table></div>`
}

const labelled = (label: string, value: string) =>
  `<div style="white-space:pre-line"><b>${escapeMarkup(label)}: </b> ${escapeMarkup(value)}</div>`

/** Returns the receipt as the HTML of a mail. */
export const createMail = (receipt: Receipt) => {
  const { date, payMethod, state, information, tax, disscount, total } = receipt
  const blocks = [
    `<h2>${escapeMarkup(t('payments.resume.RECEIPT'))}</h2>`,
    labelled(t('payments.resume.CLIENTWORD'), payerName(receipt)),
    labelled(t('payments.resume.DATE'), formatShortDay(storedDay(date))),
    labelled(t('payments.resume.PAYMETHOD'), methodType(payMethod)),
    labelled(t('payments.externalPays.STATUS'), stateText(state)),
    information && labelled(t('payments.resume.ADDITIONALINFO'), information),
    productTable(receipt),
    labelled('Subtotal', formatMoney(subtotal(receipt), receipt)),
    tax?.value && labelled(t('payments.general.TAX'), percentText(tax.value)),
    disscount?.value && labelled(t('payments.general.DISCOUNT'), percentText(disscount.value)),
    !tax?.value && labelled(t('payments.general.VAT'), formatMoney(taxAmount(receipt), receipt)),
    `<div><h3><b>${escapeMarkup(`${t('payments.general.TOTAL')} ${formatMoney(total, receipt)}`)}</b></h3></div>`,
  ]
  return `<html><head></head><body>${blocks.filter(Boolean).join('')}</body></html>`
}
