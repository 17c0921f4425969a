// Runs all checks that have to pass before a change is merged. Independent checks run at the same time.
import { findOrInstallBrowser, installPackages, run } from './setup.mjs'

installPackages()
// The journeys find the browser themselves. This call reports a missing browser before the first check.
findOrInstallBrowser()
const { buildPage } = await import('./build.mjs')

const failures = []
const check = async (title, work) => {
  const { passed, output, seconds } = await work
  const heading = `\n── ${title}: ${passed ? 'passed' : 'FAILED'} in ${seconds.toFixed(0)} s`
  console.log(`${heading}\n${output.trim()}`)
  if (!passed) failures.push(`${heading}. The end of its output:\n${lastLines(output, 80)}`)
}
const lastLines = (text, count) => text.trim().split('\n').slice(-count).join('\n')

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

// Repeated here because logs are often cut, and the journeys print more than all other checks.
for (const failure of failures) console.log(failure)
console.log(failures.length ? `\n${failures.length} of the checks failed` : '\nAll checks passed')
process.exit(failures.length ? 1 : 0)
