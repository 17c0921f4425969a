import shared from '../vite.config.ts'

/** Journeys through the running system. Each file has a server and a browser of its own. */
export default {
  ...shared,
  test: {
    ...shared.test,
    include: ['e2e/**/*.journey.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    maxWorkers: 4,
  },
}
