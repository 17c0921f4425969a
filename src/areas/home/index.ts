export { openClientEvent } from './openers'
