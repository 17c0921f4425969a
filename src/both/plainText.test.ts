import { expect, it } from 'vitest'
import { formatDiacriticString } from './plainText'

it('takes the accents off a text', () => {
  expect(formatDiacriticString('Ñandú col·lecció ß')).toBe('Nandu colleccio ß')
})
