import { beforeAll, expect, it } from 'vitest'
import { settings } from '@/core/settings'
import { useTexts } from '@/i18n/testing'
import { colorCompliance } from './colors'
import { getSessionTypeName, selectByLang } from './lang'
import { linkify } from './markup'
import { formatAmount, formatCents } from './money'
import { formatDaysInText, translateRepeatDays } from './repeatedDays'

beforeAll(() => useTexts('es'))

it('turns web addresses into links, and escapes all other text', () => {
  const markup = linkify('<b>Mira</b> https://example.com/?a=1&b=2. "Ya"')
  expect(markup).toContain('&lt;b&gt;Mira&lt;/b&gt; <a href="https://example.com/?a=1&amp;b=2"')
  expect(markup).toMatch(/<\/a>\. &quot;Ya&quot;$/)
  expect(linkify('javascript://example.com')).not.toContain('<a')
  expect(linkify(undefined)).toBe('')
})

it.each([
  [10, 'rpe', '#e86666'],
  ['9', 'rpe', '#f79740'],
  [8, 'rpe', '#8DD99B'],
  [7.5, 'rpe', undefined],
  [74.9, 'compliance', '#f79740'],
  [75, 'compliance', '#8DD99B'],
  [undefined, 'compliance', undefined],
])('returns the color of %s as %s: %s', (number, type, color) =>
  expect(colorCompliance(number, type)).toBe(color),
)

it('writes amounts in the format of the user’s language, with the currency symbol from the settings', () => {
  settings.currencies = [{ name: 'mxn', symbol: 'MX$' }]
  const written = () => [formatCents(123456, 'mxn'), formatAmount('40', 'eur'), formatAmount(0.5)]
  expect(written()).toEqual(['1234,56\u00a0MX$', '40,00\u00a0EUR', '0,50'])
  useTexts('en')
  expect(written()).toEqual(['MX$1,234.56', 'EUR40.00', '0.50'])
  useTexts('es')
})

it('selects the value in the user’s language, or else the default', () => {
  useTexts('en')
  expect(selectByLang({ es: 'Sentadilla', default: 'Squat' })).toBe('Squat')
  expect(selectByLang({ en: '', default: 'Squat' })).toBe('')
  expect(getSessionTypeName({ en: '', default: 'Yoga' })).toBe('Yoga')
  expect(selectByLang('plain')).toBe('plain')
  expect(selectByLang({ es: 'x' })).toBeUndefined()
  useTexts('es')
})

it('translates the days of a repetition', () => {
  expect(translateRepeatDays('L,X hasta 05/11/2024')).toBe('Lunes,Miércoles hasta 05/11/2024')
  expect(formatDaysInText('Lunes,Miércoles hasta 05/11/2024')).toBe('Lunes, miércoles hasta 05/11/2024')
})
