export { afterMessages, alertMessage, askAndDo, confirm, LeftOpen } from './questions'
export { readLater } from './readLater'
export { reasonOf, showRefusal } from './refusal'
export { hideErrors, showSuccess, toast } from './toasts'
