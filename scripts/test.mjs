// Runs all checks that have to pass before a change is merged. Independent checks run at the same time.
import { findOrInstallBrowser, installPackages, run } from './setup.mjs'

installPackages()
// The journeys find the browser themselves. This call reports a missing browser before the first check.
findOrInstallBrowser()
const { buildPage } = await import('./build.mjs')

let failed = 0
const check = async (title, work) => {
  const { passed, output, seconds } = await work
  if (!passed) failed++
  console.log(`\n── ${title}: ${passed ? 'passed' : 'FAILED'} in ${seconds.toFixed(0)} s\n${output.trim()}`)
}

/**
 * The tests in this file call all methods as each kind of user, one call after the other. The tests for collaborators
 * run in a process of their own, to save time.
 */
const STRANGERS_TEST = 'server/rights/strangers/strangers.test.ts'
const COLLABORATORS = 'a collaborator'

// Each of these checks uses one processor core for a long time. The other checks do not wait for them.
const longChecks = [
  check('types', run('vue-tsc', ['--noEmit'])),
  check(
    'methods called by other users',
    run('vitest', ['run', STRANGERS_TEST, '-t', `^(?!.*${COLLABORATORS})`]),
  ),
  check('methods called by collaborators', run('vitest', ['run', STRANGERS_TEST, '-t', COLLABORATORS])),
]
await Promise.all([
  check('lint', run('eslint', ['.', '--max-warnings', '0'])),
  check('texts', run('tsx', ['scripts/check-texts.mjs'])),
  check('exports', run('knip', ['--no-config-hints'])),
  check('tests', run('vitest', ['run', '--exclude', STRANGERS_TEST])),
  buildPage(),
])
// The tests for dates run in time zones that reveal mistakes: west of UTC, half a day ahead of UTC, and where some days
// have no midnight.
await Promise.all([
  ...longChecks,
  ...['America/Santiago', 'America/New_York', 'Pacific/Auckland'].map(TZ =>
    check(`dates in ${TZ}`, run('vitest', ['run', '.dates.test'], { TEST_ZONE: TZ })),
  ),
  check('journeys', run('vitest', ['run', '--config', 'e2e/vitest.config.ts'])),
])

console.log(failed ? `\n${failed} of the checks failed` : '\nAll checks passed')
process.exit(failed ? 1 : 0)
