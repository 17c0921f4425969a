export { afterMessages, alertMessage, askAndDo, confirm } from './questions'
export { alertRefusal, reasonOf, showRefusal } from './refusal'
export { hideErrors, showSuccess, toast } from './toasts'
