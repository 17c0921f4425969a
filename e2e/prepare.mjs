import { buildPage } from '../scripts/build.mjs'
import { findOrInstallBrowser } from '../scripts/setup.mjs'

/** Runs once before the journeys. */
export const setup = async () => {
  process.env.CHROMIUM = findOrInstallBrowser()
  await buildPage()
}
