import { become, installPackages } from './setup.mjs'

installPackages()
// The server starts anew when one of its files changes; the page is redrawn in place.
become('tsx', ['watch', '--clear-screen=false', '--exclude', './src/**/*.vue', 'server/run.ts'], {
  DEVELOPMENT: '1',
})
