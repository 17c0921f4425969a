export { afterMessages, alertMessage, askAndDo, confirm, showBriefly, showSuccess } from './questions'
export { alertRefusal, reasonOf, showRefusal } from './refusal'
export { toast } from './toasts'
