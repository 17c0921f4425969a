import { beforeAll, describe, expect, it } from 'vitest'
import { settings } from '@/core/settings'
import { useTexts } from '@/i18n/testing'
import { userLang } from '@/core/userLang'
import { colorCompliance } from './colors'
import { getSessionTypeName, selectByLang } from './lang'
import { base5, equals, greaterThan, isNotEmptyString, multiply, notEqual } from './logic'
import { linkify, parseMarkdown } from './markup'
import { isImage, vimeo_parser, youtube_parser } from './media'
import { formatAmount, formatCents } from './money'
import { searchMealPosition, translateRepeatDays } from './nutrition'
import { dbFormatDiacritics, formatDiacritic, formatDiacriticString } from './search'
import { gap, getSessionTypeString, stripeInvoiceStatus, stripeTransactionDesc } from './strings'

beforeAll(() => useTexts('es'))

describe('video addresses', () => {
  it.each([
    ['https://www.youtube.com/watch?v=abc_1&list=PL9&index=2', 'abc_1'],
    ['https://www.youtube.com/watch?list=PL9&v=abc', 'abc'],
    ['https://www.youtube.com/embed/abc?rel=0', 'abc'],
    ['https://www.youtube.com/shorts/abc', 'abc'],
    ['https://youtu.be/abc?t=30', 'abc'],
    ['https://www.youtube.com/watch?v=', ''],
    ['https://example.com/v/one/u/2/three', 'three'],
    ['https://vimeo.com/123', 'err'],
    [undefined, 'err'],
  ])('give the id of %s', (url, id) => expect(youtube_parser(url)).toBe(id))

  it.each([
    ['https://vimeo.com/123456/a1b2', '123456'],
    ['https://vimeo.com/channels/staff/99', '99'],
    ['https://vimeo.com/groups/fit/videos/77', '77'],
    ['https://vimeo.com/channels/staff-picks/99', 'err'],
    ['https://player.vimeo.com/video/123', 'err'],
  ])('give the id of %s', (url, id) => expect(vimeo_parser(url)).toBe(id))
})

describe('searching', () => {
  it('ignores accents', () => {
    expect(formatDiacritic(['Ángel'])).toBe('Angel ')
    expect(formatDiacriticString('Ñandú col·lecció ß')).toBe('Nandu colleccio ß')
    expect(formatDiacritic([undefined])).toBe(' ')
  })

  it('finds accented names by plain letters, and signs literally', () => {
    expect('José').toMatch(new RegExp(dbFormatDiacritics('Jose'), 'i'))
    expect('a (b).c').toMatch(new RegExp(dbFormatDiacritics('(b).'), 'i'))
    expect('abxc').not.toMatch(new RegExp(dbFormatDiacritics('b.c'), 'i'))
  })
})

describe('markup', () => {
  it('links addresses and shows everything else as typed', () => {
    const markup = linkify('<b>Mira</b> https://example.com/?a=1&b=2. "Ya"')
    expect(markup).toContain('&lt;b&gt;Mira&lt;/b&gt; <a href="https://example.com/?a=1&amp;b=2"')
    expect(markup).toMatch(/<\/a>\. &quot;Ya&quot;$/)
    expect(linkify('javascript://example.com')).not.toContain('<a')
    expect(linkify(undefined)).toBe('')
  })

  it('renders Markdown without the HTML in it', async () => {
    expect(await parseMarkdown('**hola** <img src=x onerror=alert(1)>')).toBe(
      '<p><strong>hola</strong> &lt;img src=x onerror=alert(1)&gt;</p>\n',
    )
    expect(await parseMarkdown('[x](javascript:alert(1))')).not.toContain('href')
  })

  it('escapes a status that the system does not know', () => {
    expect(stripeInvoiceStatus('<i>open</i>')).toBe(
      '<span class="chip-status-warning size-chip-s chip-s">&lt;i&gt;open&lt;/i&gt;</span>',
    )
  })
})

describe('stored codes', () => {
  it('become words where the table knows them', () => {
    expect(getSessionTypeString()).toBe(getSessionTypeString('online'))
    expect(stripeTransactionDesc('Payment for invoice')).toBe('Payment for invoice')
    expect(stripeTransactionDesc('constructor')).toBe('constructor')
    expect(stripeTransactionDesc('Payment for Invoice')).not.toBe('Payment for Invoice')
  })

  it.each([
    [70, 75, '+5'],
    [80, 75, -5],
    [70.123, 75, '+4.88'],
    [5, 5, '+0'],
  ])('the gap from %d to %d', (current, goal, expected) => expect(gap(current, goal)).toBe(expected))

  it.each([
    [10, 'rpe', '#e86666'],
    ['9', 'rpe', '#f79740'],
    [8, 'rpe', '#8DD99B'],
    [7.5, 'rpe', undefined],
    [74.9, 'compliance', '#f79740'],
    [75, 'compliance', '#8DD99B'],
    [undefined, 'compliance', undefined],
  ])('the colour of %s as %s', (number, type, color) => expect(colorCompliance(number, type)).toBe(color))
})

it('writes amounts as the reader’s language does, with the sign that the settings give', () => {
  settings.currencies = [{ name: 'mxn', symbol: 'MX$' }]
  const written = () => [formatCents(123456, 'mxn'), formatAmount('40', 'eur'), formatAmount(0.5)]
  expect(written()).toEqual(['1234,56\u00a0MX$', '40,00\u00a0EUR', '0,50'])
  useTexts('en')
  expect(written()).toEqual(['MX$1,234.56', 'EUR40.00', '0.50'])
  useTexts('es')
})

describe('values by language', () => {
  it('give the own language, else the default', () => {
    userLang.setPlain('en')
    expect(selectByLang({ es: 'Sentadilla', default: 'Squat' })).toBe('Squat')
    expect(selectByLang({ en: '', default: 'Squat' })).toBe('')
    expect(getSessionTypeName({ en: '', default: 'Yoga' })).toBe('Yoga')
    expect(selectByLang('plain')).toBe('plain')
    expect(selectByLang({ es: 'x' })).toBeUndefined()
  })
})

it('compares as templates do', () => {
  expect([equals(1, '1'), equals(0, ''), equals(null, undefined), equals({}, {}), notEqual(1, '1')]).toEqual([
    true,
    true,
    true,
    false,
    true,
  ])
  expect([greaterThan('10', '9'), greaterThan(10, 9), greaterThan(undefined, 1)]).toEqual([
    false,
    true,
    false,
  ])
  expect([multiply(2, 1.5), base5(6), base5(0), isNotEmptyString('a')]).toEqual(['3.00', 10, 0, false])
  expect([isImage('a.JPG'), isImage('a.png?x'), isImage('a.svg')]).toEqual([true, false, false])
  expect(searchMealPosition('3', [{ mealId: 1 }, { mealId: 3 }])).toBe(1)
})

it('names the days of a repetition', () => {
  expect(translateRepeatDays('L,X hasta 05/11/2024')).toBe('Lunes,Miércoles hasta 05/11/2024')
})
