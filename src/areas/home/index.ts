export { openLegalPage, ownLegalAddress } from '@/core/helpers/legalPages'
export { openClientEvent } from './openers'
