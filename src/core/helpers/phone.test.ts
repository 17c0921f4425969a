import { expect, it, vi } from 'vitest'
import { likelyCountry } from './phone'

const COUNTRIES = (['es', 'us', 'gb', 'ie'] as const).map(iso2 => ({ iso2 }))

it.each([
  ['Europe/Dublin', 'en-US', 'ie'],
  ['Europe/Madrid', 'en-GB', 'es'],
  ['UTC', 'en-GB', 'gb'],
])('guesses the country from the time zone %s and the language %s: %s', (timeZone, language, expected) => {
  const options = { ...Intl.DateTimeFormat().resolvedOptions(), timeZone }
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue(options)
  vi.stubGlobal('navigator', { language })
  expect(likelyCountry(COUNTRIES)?.iso2).toBe(expected)
})
