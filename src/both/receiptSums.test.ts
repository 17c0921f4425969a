import { expect, it } from 'vitest'
import { receiptSubtotal, receiptTax, receiptTotal } from './receiptSums'

const line = (price: string, tax = '21', quantity = '1') => ({ price, tax, quantity })

it.each([
  [[line('121')], '', { subtotal: 100, tax: 21, total: 121 }],
  [[line('121')], '10', { subtotal: 100, tax: 18.9, total: 108.9 }],
  [[line('60.5', '21', '2'), line('10.4', '4')], '50', { subtotal: 110, tax: 10.7, total: 65.7 }],
  [[line('121')], '100', { subtotal: 100, tax: 0, total: 0 }],
  [[line('40.95', '0')], '10', { subtotal: 40.95, tax: 0, total: 36.86 }],
])('calculates subtotal, tax and total for %o with a discount of "%s" percent', (lines, discount, sums) => {
  expect({
    subtotal: receiptSubtotal(lines),
    tax: receiptTax(lines, discount),
    total: receiptTotal(lines, discount),
  }).toEqual(sums)
})
