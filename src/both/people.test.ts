import { expect, it } from 'vitest'
import { nameOf } from './people'

it.each([
  [{ name: 'OLIVIA', surname: 'BENNETT-ÍÑIGO' }, 'Olivia Bennett-Íñigo'],
  [{ name: 'NÚRIA', surname: 'PRAT I SOLER DE LA FUENTE' }, 'Núria Prat i Soler de la Fuente'],
  [{ name: 'JJ', surname: 'McKenna' }, 'JJ McKenna'],
  [{ name: 'Laura', surname: 'DE LA FUENTE GIL' }, 'Laura de la Fuente Gil'],
  [{ name: 'LAURA', surname: 'Moreno' }, 'Laura Moreno'],
  [{ surname: 'de la O' }, 'de la O'],
  [undefined, ''],
])('writes the name %j as “%s”', (person, read) => {
  expect(nameOf(person)).toBe(read)
})
