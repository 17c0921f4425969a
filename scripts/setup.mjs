// Used by all commands: checks the version of Node.js, installs the packages and, for the tests in `e2e`, a browser.
import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
process.chdir(root)

const [major, minor] = process.versions.node.split('.').map(Number)
const { node } = JSON.parse(readFileSync('package.json', 'utf8')).engines
const [leastMajor, leastMinor] = node.match(/\d+/g).map(Number)
if (major < leastMajor || (major === leastMajor && minor < leastMinor)) {
  console.error(
    `Node.js ${leastMajor}.${leastMinor} or newer is required, but this is ${process.versions.node}. Install a newer version from https://nodejs.org.`,
  )
  process.exit(1)
}

export const installPackages = () => {
  const installed = join(root, 'node_modules/.package-lock.json')
  const isCurrent =
    existsSync(installed) && statSync(installed).mtimeMs >= statSync(join(root, 'package-lock.json')).mtimeMs
  if (isCurrent || (existsSync(installed) && hasSameVersions(installed))) return
  console.log('Installing packages …')
  execFileSync('npm', ['ci', '--loglevel=error'], { stdio: 'inherit', shell: process.platform === 'win32' })
}

/**
 * Whether the installed packages have the versions in the lock file. The dates of the files do not show this: after a
 * fresh checkout, the lock file is always newer than the packages.
 */
const hasSameVersions = installed => {
  const versions = file => {
    const { packages } = JSON.parse(readFileSync(file, 'utf8'))
    return new Map(Object.entries(packages).map(([name, { version }]) => [name, version]))
  }
  const [here, wanted] = [versions(installed), versions('package-lock.json')]
  const required = JSON.parse(readFileSync('package-lock.json', 'utf8')).packages
  return [...wanted].every(
    ([name, version]) => name === '' || required[name].optional || here.get(name) === version,
  )
}

const onPath = name =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map(folder => join(folder, name))
    .find(existsSync)
/** Chromium without windows, which runs the journeys in less time. The name of its command and of Debian's package. */
const HEADLESS = 'chromium-headless-shell'
const findBrowser = () =>
  process.env.CHROMIUM ??
  [HEADLESS, 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
    .map(onPath)
    .find(Boolean)

/**
 * Returns the browser for the tests in `e2e`: from the setting CHROMIUM, or from PATH. Otherwise installs Debian's
 * package, which needs root.
 */
export const findOrInstallBrowser = () => {
  const found = findBrowser()
  if (found) return found
  if (onPath('apt-get') && process.getuid?.() === 0) {
    console.log('Installing Chromium …')
    const quiet = {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }
    spawnSync('apt-get', ['update', '-qq'], quiet)
    spawnSync('apt-get', ['install', '-y', '-qq', HEADLESS], quiet)
  }
  const installed = findBrowser()
  if (installed) return installed
  console.error('The journeys need Chromium. Install it, or set CHROMIUM to the path of the browser.')
  process.exit(1)
}

const tool = name => join(root, 'node_modules/.bin', name)

/** Runs an installed tool. Resolves with its output, its duration, and whether it succeeded. */
export const run = (name, args = [], env = {}) =>
  new Promise(resolve => {
    const started = Date.now()
    const child = spawn(tool(name), args, {
      env: { ...process.env, ...env },
      shell: process.platform === 'win32',
    })
    let output = ''
    child.stdout.on('data', data => (output += data))
    child.stderr.on('data', data => (output += data))
    child.on('close', code => resolve({ passed: code === 0, output, seconds: (Date.now() - started) / 1000 }))
  })

/** Runs an installed tool in the terminal until it ends, and exits with the tool's exit code. */
export const runAndExit = (name, args, env = {}) => {
  const child = spawn(tool(name), args, {
    stdio: 'inherit',
    env: { ...process.env, ...env },
    shell: process.platform === 'win32',
  })
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal))
  child.on('close', code => process.exit(code ?? 1))
}
