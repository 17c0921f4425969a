import { BaseSequencer, type TestSpecification } from 'vitest/node'
import shared from '../vite.config.ts'

/**
 * Starts `everyScreen` first, because it takes a minute. On a new machine, Vitest starts the largest files first, and
 * all other files would be done long before this small one.
 */
class EveryScreenFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const place = ({ moduleId }: TestSpecification) => (moduleId.includes('everyScreen') ? 0 : 1)
    return (await super.sort(files)).sort((one, other) => place(one) - place(other))
  }
}

/** Journeys are tests in a real browser. Each file has its own server and browser. */
export default {
  ...shared,
  test: {
    ...shared.test,
    include: ['e2e/**/*.journey.ts'],
    // Finds the browser, and builds the page if its sources have changed.
    globalSetup: ['e2e/prepare.mjs'],
    sequence: { sequencer: EveryScreenFirst },
    // Each step may take up to 30 seconds, and some journeys have many steps.
    testTimeout: 180_000,
    hookTimeout: 60_000,
    // Equal to Playwright's timeout for clicks and other actions.
    expect: { poll: { timeout: 30_000 } },
    // Each worker runs a browser and a server.
    maxWorkers: '75%',
  },
}
