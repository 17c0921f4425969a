import { runAndExit, installPackages } from './setup.mjs'

installPackages()
// Restarts the server when one of its files changes. The page is updated without a reload.
runAndExit('tsx', ['watch', '--clear-screen=false', '--exclude', './src/**/*.vue', 'server/run.ts'], {
  DEVELOPMENT: '1',
})
