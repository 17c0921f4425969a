// Everything that must hold before a change lands. Checks that do not need each other run side by side.
import { browser, installPackages, run } from './setup.mjs'

installPackages()
const chromium = browser()
const { buildPage } = await import('./build.mjs')

let failed = 0
const check = async (title, work) => {
  const { passed, output, seconds } = await work
  if (!passed) failed++
  console.log(`\n── ${title}: ${passed ? 'passed' : 'FAILED'} in ${seconds.toFixed(0)} s\n${output.trim()}`)
}

/** It calls everything as everybody, one call after the other. Owners can do whatever their colleagues can. */
const STRANGERS = 'server/connection/strangers/strangers.test.ts'
const COLLABORATORS = 'a collaborator'

// Each of them keeps one core busy for long, and the others wait for neither.
const long = [
  check('types', run('vue-tsc', ['--noEmit'])),
  check('strangers', run('vitest', ['run', STRANGERS, '-t', `^(?!.*${COLLABORATORS})`])),
  check('strangers among colleagues', run('vitest', ['run', STRANGERS, '-t', COLLABORATORS])),
]
await Promise.all([
  check('lint', run('eslint', ['.', '--max-warnings', '0'])),
  check('texts', run('tsx', ['scripts/check-texts.mjs'])),
  check('exports', run('knip', ['--no-config-hints'])),
  check('tests', run('vitest', ['run', '--exclude', STRANGERS])),
  buildPage(),
])
// Dates go wrong where the sample of zones is too kind: west of UTC, half a day east of it, and where a day has
// no midnight.
await Promise.all([
  ...long,
  ...['America/Santiago', 'America/New_York', 'Pacific/Auckland'].map(TZ =>
    check(`dates in ${TZ}`, run('vitest', ['run', '.dates.test'], { TEST_ZONE: TZ })),
  ),
  check('journeys', run('vitest', ['run', '--config', 'e2e/vitest.config.ts'], { CHROMIUM: chromium })),
])

console.log(failed ? `\n${failed} of the checks failed` : '\nAll checks passed')
process.exit(failed ? 1 : 0)
