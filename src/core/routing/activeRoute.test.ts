// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { isActiveRoute, pathFor, pathForWithParams, router, type RouteName } from '.'

const setCurrentRoute = (name: RouteName) => {
  vi.spyOn(router, 'currentRoute', 'get').mockReturnValue({ value: { name } } as never)
}

test.each<[RouteName, Parameters<typeof isActiveRoute>, string]>([
  ['clientTags', [['clients', 'groups', 'clientTags']], 'active'],
  ['clients', [['clients'], 'isActive'], 'isActive'],
  ['Chat', [['chat']], ''],
])('on the route %s, a menu entry for %o gets the class "%s"', (name, entry, expected) => {
  setCurrentRoute(name)
  expect(isActiveRoute(...entry)).toBe(expected)
})

test('returns a link that stays on the page if the route or a parameter is missing', () => {
  expect(pathFor('libraryExercises')).toBe('/biblioteca/ejercicios')
  expect(pathForWithParams('libraryExercises')).toBe('/biblioteca/ejercicios')
  expect(pathForWithParams('clientInformation', 'clientId', 'a/b')).toBe('/clientes/a%2Fb/informacion')
  expect([pathFor(''), pathFor('clientInformation')]).toEqual(['#', '#'])
})

test.each([
  ['/actividad/landing', 'landingTrainers'],
  ['/Recetas/landing/', 'landingTrainers'],
  ['/landing/landing', 'landingTrainers'],
  ['/checkout-form/landing', 'checkout'],
  ['/recetas/abc', 'recipeView'],
  ['/formularios/inicial', 'completeInitialForm'],
])('the address %s opens the route %s', (path, name) => {
  expect(router.resolve(path).name).toBe(name)
})
