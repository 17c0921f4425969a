import { become, installPackages } from './setup.mjs'

installPackages()
const { buildPage } = await import('./build.mjs')
await buildPage()
become('tsx', ['server/run.ts'])
