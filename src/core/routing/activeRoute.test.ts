// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { goBack, isActiveRoute, pathFor, pathForWithParams, router, type RouteName } from '.'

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

test('goes back from another page while the code of the page above is still loading', async () => {
  vi.restoreAllMocks()
  await router.push('/recetas/abc')
  await new Promise<void>(begun => {
    const forget = router.beforeEach(() => {
      forget()
      begun()
      return new Promise(() => {})
    })
    void goBack()
  })
  await router.push('/recetas/def')
  const back = vi.spyOn(router, 'back').mockImplementation(() => void router.push('/recetas/abc'))
  const leaving = goBack()
  expect(back).toHaveBeenCalledOnce()
  await leaving
})

test('goes back one page if the button is pressed again before the previous page is shown', async () => {
  vi.restoreAllMocks()
  await router.push('/recetas')
  await router.push('/recetas/abc')
  const back = vi.spyOn(router, 'back').mockReturnValue()
  const first = goBack()
  void goBack()
  expect(back).toHaveBeenCalledTimes(1)
  await router.push('/recetas')
  await first
  const second = goBack()
  expect(back).toHaveBeenCalledTimes(2)

  const forget = router.beforeEach(() => Promise.reject(new Error('The code of the page is missing')))
  await router.push('/recetas/def').catch(() => {})
  forget()
  await second
  void goBack()
  expect(back).toHaveBeenCalledTimes(3)
})

test('goes back at the next press if the browser has ignored the first step', async () => {
  vi.restoreAllMocks()
  await router.push('/recetas/abc')
  const back = vi.spyOn(router, 'back').mockReturnValue()
  vi.useFakeTimers()
  void goBack()
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  void goBack()
  expect(back).toHaveBeenCalledTimes(2)
})
