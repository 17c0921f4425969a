export { openLegalPage, ownLegalAddress } from './legalPages'
export { openClientEvent } from './openers'
