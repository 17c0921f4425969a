import { beforeAll, expect, it } from 'vitest'
import { useTexts } from '@/i18n/testing'
import { invoiceChip, paymentIntentChip, payoutChip, stripeTransactionDesc } from './cardWords'

beforeAll(() => useTexts('es'))

it('translates known words of the card provider, and shows unknown words unchanged', () => {
  expect(stripeTransactionDesc('Payment for invoice')).toBe('Payment for invoice')
  expect(stripeTransactionDesc('constructor')).toBe('constructor')
  expect(stripeTransactionDesc('Payment for Invoice')).not.toBe('Payment for Invoice')
  const states = ['failed', 'constructor', undefined]
  expect(states.map(state => paymentIntentChip(state).text)).toEqual(['Fallido', 'constructor', ''])
  expect([invoiceChip('draft').text, payoutChip('failed').text]).toEqual(['Borrador', 'Fallida'])
})
