export { afterMessages, alertMessage, askAndDo, confirm } from './questions'
export { alertRefusal, reasonOf, showRefusal } from './refusal'
export { showSuccess, toast } from './toasts'
