export { editableEvent, eventInForce } from './calEvents'
export { keepResults } from './results'
