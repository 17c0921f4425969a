// Everything that must hold before a change lands. Checks that do not need each other run side by side.
import { stripVTControlCharacters } from 'node:util'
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

/**
 * A busy machine can make a browser late for a step. What fails is walked once more, with a fresh system and less
 * beside it, and is named even when it passes then: somebody has to look into it.
 */
const journeys = async () => {
  const walk = (files = []) =>
    run('vitest', ['run', '--config', 'e2e/vitest.config.ts', ...files], { CHROMIUM: chromium })
  const first = await walk()
  const failing = [
    ...new Set(stripVTControlCharacters(first.output).match(/(?<=FAIL\s+)e2e\/\w+\.journey\.ts/g)),
  ]
  if (first.passed || !failing.length) return first
  const second = await walk(failing)
  const output = `${first.output}\n── once more: ${failing.join(', ')}\n${second.output}`
  return { passed: second.passed, output, seconds: first.seconds + second.seconds }
}

await Promise.all([
  check('types', run('vue-tsc', ['--noEmit'])),
  check('lint', run('eslint', ['.', '--max-warnings', '0'])),
  check('texts', run('tsx', ['scripts/check-texts.mjs'])),
  check('tests', run('vitest', ['run'])),
  buildPage(),
])
// Dates go wrong where the sample of zones is too kind: west of UTC, half a day east of it, and where a day has
// no midnight.
await Promise.all([
  ...['America/Santiago', 'America/New_York', 'Pacific/Auckland'].map(TZ =>
    check(`dates in ${TZ}`, run('vitest', ['run', '.dates.test'], { TEST_ZONE: TZ })),
  ),
  check('journeys', journeys()),
])

console.log(failed ? `\n${failed} of the checks failed` : '\nAll checks passed')
process.exit(failed ? 1 : 0)
