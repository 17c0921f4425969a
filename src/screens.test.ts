// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { screens } from './screens'

// By that the server finds the files of the address that it serves, and the page asks for them at once.
it.each([
  ...(['dashboardClient', 'scheduleClient', 'nutrition', 'metrics', 'workoutView'] as const),
  ...(['dashboardProfessional', 'clients', 'clientInformation', 'clientPlanification', 'agenda'] as const),
])('the file of the screen that people open first bears the name of its route: %s', name => {
  expect(String(screens[name].content)).toContain(`/${name}.vue`)
})
