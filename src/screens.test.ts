// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { screens } from './screens'

// The build lists the files of each screen by this name. The server adds them to the page that it sends, so that the
// browser requests them at once.
it.each([
  ...(['dashboardClient', 'scheduleClient', 'nutrition', 'metrics', 'workoutView'] as const),
  ...(['dashboardProfessional', 'clients', 'clientInformation', 'clientPlanification', 'agenda'] as const),
])('the file of the screen that people open first bears the name of its route: %s', name => {
  expect(String(screens[name].content)).toContain(`/${name}.vue`)
})
