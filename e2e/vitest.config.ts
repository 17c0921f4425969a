import shared from '../vite.config.ts'

/** Journeys are tests in a real browser. Each file has its own server and browser. */
export default {
  ...shared,
  test: {
    ...shared.test,
    include: ['e2e/**/*.journey.ts'],
    // Finds the browser, and builds the page if its sources have changed.
    globalSetup: ['e2e/prepare.mjs'],
    // Each step may take up to 30 seconds, and some journeys have many steps.
    testTimeout: 180_000,
    hookTimeout: 60_000,
    // Equal to Playwright's timeout for clicks and other actions.
    expect: { poll: { timeout: 30_000 } },
    // Each worker runs a browser and a server.
    maxWorkers: '75%',
  },
}
