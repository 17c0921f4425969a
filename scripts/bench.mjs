import { findOrInstallBrowser, installPackages, runAndExit } from './setup.mjs'

installPackages()
const { buildPage } = await import('./build.mjs')
await buildPage()
runAndExit('tsx', ['bench/run.ts'], { CHROMIUM: findOrInstallBrowser(), NODE_ENV: 'production' })
