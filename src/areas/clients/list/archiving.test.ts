// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { useTexts } from '@/i18n/testing'
import { archivingQuestion } from './archiving'

const ending = { status: 'active', cancel_at_period_end: true } as const
const running = {
  status: 'active',
  stripeSubscription: 'sub_1',
  current_period_end: new Date('2100-01-31'),
} as const

it.each<[string, Partial<Client['subscriptionData']>, bookedSessions: number, expected?: RegExp]>([
  ['a paid month', { ...ending, current_period_end: new Date('2100-01-31') }, 0, /llegaba hasta/],
  ['a paid month that has not begun', { ...ending, planActive: false }, 0, /todavía no ha empezado/],
  ['a trial', { status: 'trialing' }, 0, /Perderá ahora mismo el acceso/],
  ['booked sessions', { status: 'canceled' }, 3, /3 sesiones/],
  ['nothing to lose', { status: 'canceled' }, 0],
])(
  'asks the right question before archiving a client who has %s',
  (_what, fields, bookedSessions, expected) => {
    useTexts('es')
    const question = archivingQuestion(
      { subscriptionData: { professionalId: 'me', ...fields } },
      { bookedSessions },
    )
    if (expected) expect(question?.text).toMatch(expected)
    else expect(question).toBeUndefined()
  },
)

it.each([
  [undefined, 'Cancelar y archivar', /hay que cancelar antes/],
  ['2100-01-20', 'Archivar', /se cancela el miércoles, 20 ene 2100, antes del próximo cobro/],
  ['2100-01-31T12:00', 'Archivar', /antes del próximo cobro/],
  ['2100-02-20', 'Archivar', /se cobra como siempre hasta el sábado, 20 feb 2100/],
])(
  'says whether the client is charged again before archiving (planned day: %s)',
  (day, confirmLabel, text) => {
    useTexts('es')
    const plannedDay = day ? new Date(day) : undefined
    const question = archivingQuestion(
      { subscriptionData: { professionalId: 'me', ...running } },
      { plannedDay },
    )
    expect(question).toMatchObject({ confirmLabel, text: expect.stringMatching(text) })
  },
)
