import { expect, it } from 'vitest'
import { textIn } from '../../server/texts'
import { wordIn } from './defaultWords'

it.each([
  ['en', 'Peso corporal', 'Body weight'],
  ['es', 'Chest', 'Pecho'],
  [
    'en',
    'Objetivo al registrarse: Perder peso Quiero bajar de peso sin pasar hambre',
    'Goal at the sign-up: Lose weight I want to lose weight without going hungry',
  ],
  ['es', 'Goal at the sign-up: Run a marathon', 'Objetivo al registrarse: Run a marathon'],
  ['en', 'Pecho y espalda', 'Pecho y espalda'],
] as const)('translates to %s: “%s” becomes “%s”', (language, stored, shown) =>
  expect(wordIn(language, stored)).toBe(shown),
)

it.each([
  'library.nutrition.programs.METRICS',
  'library.nutrition.programs.PROGRESSPHOTO',
  'modals.newevent.MESSAGEPROGRAM',
  'modals.newevent.FORMPROGRAM',
  ...(['RUN', 'WALK', 'CICLE', 'ELIPTIC', 'ROWING', 'SWIM', 'STEPS', 'SERIES'] as const).map(
    name => `modals.editcardio.${name}` as const,
  ),
] as const)('translates the default task name with the text key %s', key =>
  expect([wordIn('es', textIn('en', key)), wordIn('en', textIn('es', key))]).toEqual([
    textIn('es', key),
    textIn('en', key),
  ]),
)
