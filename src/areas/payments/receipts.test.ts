import { beforeAll, expect, it } from 'vitest'
import type { Receipt } from '@/both/contract/payments'
import type { Day } from '@/core/helpers/days'
import { settings } from '@/core/settings'
import { useTexts } from '@/i18n/testing'
import { createMail } from './createMail'
import { AMOUNT_RANGE, receiptFilterArgs } from './receiptsFilter'

beforeAll(() => {
  useTexts('es')
  settings.currencies = [{ name: 'eur', symbol: '€' }]
})

const receipt: Receipt = {
  _id: 'one',
  professionalId: 'owner',
  clientId: 'client',
  currency: 'eur',
  products: [
    { name: 'Bono <b>10</b>', quantity: '3', price: '19.99', tax: '4' },
    { name: 'Sesión', quantity: '1', price: '40', tax: '21' },
  ],
  disscount: { name: 'Verano', value: '' },
  date: new Date('2026-05-09T12:00Z'),
  payMethod: 'cash',
  state: 'payed',
  information: '',
  total: 99.97,
}
const textOf = (mail: string) => mail.replace(/<[^>]+>/g, ' ').replace(/\s+/g, ' ')

it('creates a mail with the lines and sums of a receipt, and escapes HTML in its texts', () => {
  const mail = createMail(receipt)
  expect(mail).toContain('Bono &lt;b&gt;10&lt;/b&gt;')
  const text = textOf(mail)
  expect(text).toContain('Fecha: 09/05/2026 Método de pago: Efectivo Estado: Pagado Producto')
  expect(text).toContain(
    '3 19,99 € 4 % 59,97 € Sesión 1 40,00 € 21 % 40,00 € Subtotal: 90,72 € IVA: 9,25 € Total 99,97 €',
  )
  // The tax is calculated after the discount, so that the lines add up to the total.
  const discounted = { ...receipt, disscount: { name: '', value: '10' }, total: 89.97 }
  expect(textOf(createMail(discounted))).toContain(
    'Subtotal: 90,72 € Descuento: 10% IVA: 8,32 € Total 89,97 €',
  )
})

it('uses a single tax rate for all lines of an old receipt', () => {
  const old = {
    ...receipt,
    state: 'pending' as const,
    tax: { value: '10' },
    disscount: { name: '', value: '12.5' },
    information: 'Gracias',
  }
  const text = textOf(createMail(old))
  expect(text).toContain('Estado: Pendiente Información adicional: Gracias')
  expect(text).toContain('59,97 € Sesión 1 40,00 € 10 % 40,00 €')
  expect(text).toContain('Impuestos: 10% Descuento: 12,5%')
})

it('filters by whole days, and sets no limit for a slider handle at its end', () => {
  const filter = { amounts: AMOUNT_RANGE, choices: [] }
  expect(receiptFilterArgs(filter)).toEqual({ states: [] })
  const day = '2026-05-09' as Day
  expect(receiptFilterArgs({ from: day, to: day, amounts: [2, 5000], choices: ['pending'] })).toEqual({
    lowest: 2,
    states: ['pending'],
    from: new Date('2026-05-09'),
    before: new Date('2026-05-10'),
  })
})
