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

await Promise.all([
  check('types', run('vue-tsc', ['--noEmit'])),
  check('lint', run('eslint', ['.', '--max-warnings', '0'])),
  check('texts', run('tsx', ['scripts/check-texts.mjs'])),
  check('exports', run('tsx', ['scripts/check-exports.mjs'])),
  check('tests', run('vitest', ['run'])),
  buildPage(),
])
// Dates go wrong where the sample of zones is too kind: west of UTC, half a day east of it, and where a day has
// no midnight.
await Promise.all([
  ...['America/Santiago', 'America/New_York', 'Pacific/Auckland'].map(TZ =>
    check(`dates in ${TZ}`, run('vitest', ['run', '.dates.test'], { TEST_ZONE: TZ })),
  ),
  check('journeys', run('vitest', ['run', '--config', 'e2e/vitest.config.ts'], { CHROMIUM: chromium })),
])

console.log(failed ? `\n${failed} of the checks failed` : '\nAll checks passed')
process.exit(failed ? 1 : 0)
