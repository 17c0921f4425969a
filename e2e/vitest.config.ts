import shared from '../vite.config.ts'

/** Journeys through the running system. Each file has a server and a browser of its own. */
export default {
  ...shared,
  test: {
    ...shared.test,
    include: ['e2e/**/*.journey.ts'],
    // Each step has half a minute, and some journeys take many.
    testTimeout: 180_000,
    hookTimeout: 60_000,
    // As long as for whatever else is awaited in a page.
    expect: { poll: { timeout: 30_000 } },
    // Each keeps a browser and a server busy.
    maxWorkers: '75%',
  },
}
