import { expect, it } from 'vitest'
import { formatDiacriticString } from './plainText'

it('removes the accents from a text', () => {
  expect(formatDiacriticString('Ñandú col·lecció ß')).toBe('Nandu colleccio ß')
})
