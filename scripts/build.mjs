// Builds the page when its sources are newer than the last build.
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { run } from './setup.mjs'

const newest = path => {
  const stat = statSync(path)
  if (!stat.isDirectory()) return stat.mtimeMs
  return Math.max(0, ...readdirSync(path).map(name => newest(join(path, name))))
}
const SOURCES = ['src', 'public', 'scripts', 'index.html', 'vite.config.ts', 'package-lock.json']

/**
 * This file contains the time at which the last build began. It is written after the build, so that an interrupted
 * build is repeated.
 */
const STAMP = 'dist/.built-from'

export const buildPage = async () => {
  const built = existsSync(STAMP) ? Number(readFileSync(STAMP, 'utf8')) : 0
  if (built > Math.max(...SOURCES.filter(existsSync).map(newest))) return
  console.log('Building the page …')
  const started = Date.now()
  const { passed, output } = await run('vite', ['build', '--logLevel', 'warn'], { NODE_ENV: 'production' })
  if (passed) return writeFileSync(STAMP, String(started))
  console.error(output)
  process.exit(1)
}
