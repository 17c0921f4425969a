// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { settings } from '@/core/settings'
import {
  getSubdomain,
  isActiveRoute,
  pathFor,
  pathForWithParams,
  pathForWithQueryParams,
  router,
  type RouteName,
} from '.'

const standOn = (name: RouteName) => {
  vi.spyOn(router, 'currentRoute', 'get').mockReturnValue({ value: { name } } as never)
}

test.each<[RouteName, Parameters<typeof isActiveRoute>[0], string]>([
  ['clientTags', { regex: 'clients|groups|clientTags' }, 'active'],
  ['nutritionCalendar', { regex: 'nutrition', className: 'sublistActiveColor' }, 'sublistActiveColor'],
  ['Chat', { regex: 'chat' }, ''],
  ['clients', { name: 'client', regex: 'clients' }, ''],
  ['clients', {}, 'active'],
])('on %s the entry %o is "%s"', (name, entry, expected) => {
  standOn(name)
  expect(isActiveRoute(entry)).toBe(expected)
})

test('a link without a place to go stays on the page', () => {
  expect(pathFor('libraryExercises')).toBe('/biblioteca/ejercicios')
  expect(pathForWithParams('libraryExercises')).toBe('/biblioteca/ejercicios')
  expect(pathForWithParams('clientInformation', 'clientId', 'a/b')).toBe('/clientes/a%2Fb/informacion')
  expect(pathForWithQueryParams('register', 'ref', 'A&B')).toBe('/register?ref=A%26B')
  expect([pathFor(''), pathFor('clientInformation')]).toEqual(['#', '#'])
})

test('the host name tells the business', () => {
  expect(['demo.example.com', 'localhost'].map(getSubdomain)).toEqual(['demo', 'localhost'])
  Object.assign(settings, { customDomainWord: 'moreno', customDomainSubdomain: 'laura' })
  expect(getSubdomain('www.morenofit.com')).toBe('laura')
})
