import { expect, it } from 'vitest'
import { findTypedText } from './findTypedText'

const START = { owner: 'kQ3xTz81bLmN0pWvA', from: '14:00', session: { title: '', type: { name: 'Fuerza' } } }

it.each<[what: string, typed: object, words?: string]>([
  ['a name of one word', { session: { ...START.session, title: 'Prueba' } }, 'Prueba'],
  [
    'the first of several texts',
    { details: 'Traer la analítica', notes: 'Y las botas' },
    'Traer la analítica',
  ],
  [
    'the beginning of a long text',
    { message: 'Hola a todos '.repeat(9) },
    `${'Hola a todos '.repeat(5).slice(0, 60)}…`,
  ],
  [
    'nothing if only ids, times, choices or spaces have changed',
    { owner: 'pWvAkQ3xTz81bLmN0', from: '15:00', whom: 'tags', note: ' ' },
  ],
])('identifies a draft by %s', (_what, typed, words) => {
  expect(findTypedText({ ...START, ...typed }, START)).toBe(words)
})
