// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { useTexts } from '@/i18n/testing'
import { questionOfArchiving } from './archiving'

const ending = { status: 'active', cancel_at_period_end: true } as const

it.each<[string, Partial<Client['subscriptionData']>, places: number, asked?: RegExp]>([
  ['a month that runs', { ...ending, current_period_end: new Date('2100-01-31') }, 0, /pagado hasta/],
  ['a month that has not begun', { ...ending, planActive: false }, 0, /todavía no ha empezado/],
  ['places to come', { status: 'canceled' }, 3, /3 sesiones/],
  ['nothing', { status: 'canceled' }, 0],
])('tells before an archiving that the client loses %s', (_what, fields, places, asked) => {
  useTexts('es')
  const question = questionOfArchiving({ subscriptionData: { professionalId: 'me', ...fields } }, { places })
  if (asked) expect(question?.text).toMatch(asked)
  else expect(question).toBeUndefined()
})
