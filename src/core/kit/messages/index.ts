export { alertMessage, confirm, showSuccess, type Confirmation, type Outcome } from './questions'
export { reasonOf, showRefusal } from './refusal'
export { toast } from './toasts'
