export { buildPage as setup } from '../scripts/build.mjs'
