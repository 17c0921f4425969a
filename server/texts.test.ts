import { expect, it } from 'vitest'
import { letter } from './mails/letter'

it.each([
  [0, 'Te esperamos en «{{when}}»: hoy.', 'See you at “{{when}}”: today.'],
  [
    1,
    'Te esperamos en «{{when}}»: hoy. Tienes plaza también en otra fecha:',
    'See you at “{{when}}”: today. You also have a place on another date:',
  ],
  [
    3,
    'Te esperamos en «{{when}}»: hoy. Tienes plaza también en otras 3 fechas:',
    'See you at “{{when}}”: today. You also have a place on 3 other dates:',
  ],
])(
  'a mail uses the plural of each language for %i, and leaves placeholders in names as they are',
  (later, es, en) => {
    const when = { es: 'hoy', en: 'today' }
    const letters = letter('sessions.new', { title: '{{when}}', when, later, lines: '' })
    expect([letters.es.paragraphs, letters.en.paragraphs]).toEqual([[es], [en]])
  },
)

it('a mail leaves out paragraphs and buttons without a value', () => {
  const { es } = letter('accounts.newPassword', { isUnused: false }, '/new')
  expect([es.paragraphs.length, es.title, es.button?.path]).toEqual([1, es.subject, '/new'])
})
