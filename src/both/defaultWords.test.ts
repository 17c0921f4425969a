import { expect, it } from 'vitest'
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
] as const)('in %s, “%s” reads “%s”', (language, stored, shown) =>
  expect(wordIn(language, stored)).toBe(shown),
)
