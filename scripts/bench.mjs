import { browser, installPackages, become } from './setup.mjs'

installPackages()
const { buildPage } = await import('./build.mjs')
await buildPage()
become('tsx', ['bench/run.ts'], { CHROMIUM: browser(), NODE_ENV: 'production' })
