import { expect, test } from 'vitest'
import type { LiveSession } from '@/both/contract/liveSessions'
import { useTexts } from '@/i18n/testing'
import { bookingText, cancellingText } from './booking'

useTexts('es')
const client = { _id: 'anna', personalData: { name: 'Anna', surname: 'Vila' } }
const session = (more: Partial<LiveSession>) =>
  ({ _id: 's', date: new Date(2100, 2, 1, 10), participants: ['x', 'y'], ...more }) as LiveSession
const limited = { bookingPreferences: { limitTimeToCancel: true, minutesLimitCancel: '120' } }
const at = (hour: number, minute = 0) => new Date(2100, 2, 1, hour, minute)

test.each([
  ['does not mention the places if several are free', { limit: '4' }, /sesión\.$/],
  ['says that it is the last place', { limit: 3 }, /última plaza/],
  ['says that no place is left', { limit: '2' }, /más participantes que plazas/],
  ['does not mention the places without a limit', { limit: '' }, /sesión\.$/],
  ['says that a voucher pays', { useVoucher: true }, /bono/],
])('the question before a booking %s', (_what, more, text) =>
  expect(bookingText(session(more), client, {}, at(7))).toMatch(text),
)

test('says until when the client can cancel, unless that time has passed or only the team can cancel', () => {
  const open = session({ public: true })
  expect(bookingText(open, client, limited, at(7))).toContain('lunes, 1 mar 2100 a las 08:00')
  expect(bookingText({ ...open, useVoucher: true }, client, limited, at(7))).toMatch(/08:00.*bono/)
  expect(bookingText(open, client, limited, at(8, 30))).not.toContain('08:00')
  expect(bookingText(session({ public: false }), client, limited, at(7))).not.toContain('08:00')
})

test.each([
  [{ voucher: 'Diez clases', isOfNext: false }, '«Diez clases»'],
  [{ isOfNext: true }, 'próximo bono'],
  [{ isOfNext: false }, 'no llegan para una reserva más'],
  [{ isOfNext: false, isPaid: true }, 'ya está pagada'],
])('names the voucher that pays, or says why none does: %o', (price, text) =>
  expect(bookingText(session({ useVoucher: true }), client, {}, at(7), price)).toContain(text),
)

test('says what happens to the voucher when a booking is canceled, depending on who booked', () => {
  const by = (bookedBy: 'client' | 'professional', voucherId?: string) =>
    session({
      useVoucher: true,
      participantsLog: [{ clientId: 'anna', canceled: false, bookedBy, voucherId }],
    })
  expect(cancellingText(by('client', 'ten'), client, limited, at(9))).toContain('por su cuenta')
  expect(cancellingText(by('professional', 'ten'), client)).toMatch(/^(?!.*por su cuenta).*su bono/)
  expect(cancellingText(by('professional'), client)).not.toContain('bono')
  expect(cancellingText(session({}), client)).toContain('esta sesión')
})
