import { runAndExit, installPackages } from './setup.mjs'

installPackages()
const { buildPage } = await import('./build.mjs')
await buildPage()
runAndExit('tsx', ['server/run.ts'])
