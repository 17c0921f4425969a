export { isAdapted, noteAdapted } from './adapted'
export { editableEvent, eventInForce } from './calEvents'
export { keepResults } from './results'
