// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { screens } from './screens'

// The build lists the files of each screen by this name. The server adds them to the page that it sends, so that the
// browser requests them at once.
it.each([
  ...(['dashboardClient', 'scheduleClient', 'nutrition', 'metrics', 'workoutView'] as const),
  ...(['dashboardProfessional', 'clients', 'clientInformation', 'clientPlanification', 'agenda'] as const),
])('the screen of the route %s is in a file with the same name', name => {
  expect(String(screens[name].content)).toContain(`/${name}.vue`)
})
