export { offeredType } from './offeredType'
