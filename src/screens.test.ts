// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { screens } from './screens'

// The build finds the files of a screen by the name of its route. The server tells the browser to load these files at
// once.
it.each([
  ...(['dashboardClient', 'scheduleClient', 'nutrition', 'metrics', 'workoutView'] as const),
  ...(['dashboardProfessional', 'clients', 'clientInformation', 'clientPlanification', 'agenda'] as const),
])('the screen of the route %s is in a file with the same name', name => {
  expect(String(screens[name].content)).toContain(`/${name}.vue`)
})
