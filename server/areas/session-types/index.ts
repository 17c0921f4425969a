export { offeredType, ownTypes } from './offeredType'
