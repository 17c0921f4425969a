import { expect, it } from 'vitest'
import { letter } from './mails/letter'

it.each([
  [0, 'Te esperamos en «{{when}}»: hoy.', 'See you at “{{when}}”: today.'],
  [
    1,
    'Te esperamos en «{{when}}»: hoy. Tienes plaza también en la fecha siguiente.',
    'See you at “{{when}}”: today. You also have a place on the next date.',
  ],
  [
    3,
    'Te esperamos en «{{when}}»: hoy. Tienes plaza también en las 3 fechas siguientes.',
    'See you at “{{when}}”: today. You also have a place on the next 3 dates.',
  ],
])(
  'a mail uses the plural of each language for %i, and leaves placeholders in names as they are',
  (later, es, en) => {
    const letters = letter('sessions.new', { title: '{{when}}', when: { es: 'hoy', en: 'today' }, later })
    expect([letters.es.paragraphs, letters.en.paragraphs]).toEqual([[es], [en]])
  },
)

it('a mail leaves out paragraphs and buttons without a value', () => {
  const { es } = letter('accounts.newPassword', { isUnused: false }, '/new')
  expect([es.paragraphs.length, es.title, es.button?.path]).toEqual([1, es.subject, '/new'])
})
