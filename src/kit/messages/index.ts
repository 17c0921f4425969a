export { afterMessages, alertMessage, askAndDo, confirm, LeftOpen } from './questions'
export { readLater } from './readLater'
export { isMissingPart, reasonOf, showRefusal, tellMissingParts } from './refusal'
export { hideErrors, showSuccess, toast } from './toasts'
