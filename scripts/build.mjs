// Builds the page when its sources are newer than the last build.
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { run } from './setup.mjs'

const newest = path => {
  const stat = statSync(path)
  if (!stat.isDirectory()) return stat.mtimeMs
  return Math.max(0, ...readdirSync(path).map(name => newest(join(path, name))))
}
const SOURCES = ['src', 'public', 'index.html', 'vite.config.ts', 'package-lock.json']

export const buildPage = async () => {
  const built = existsSync('dist/index.html') ? statSync('dist/index.html').mtimeMs : 0
  if (built > Math.max(...SOURCES.filter(existsSync).map(newest))) return
  console.log('Building the page …')
  const { passed, output } = await run('vite', ['build', '--logLevel', 'warn'])
  if (passed) return
  console.error(output)
  process.exit(1)
}
