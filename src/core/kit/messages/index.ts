export { alertMessage, confirm, showBriefly, showSuccess, type Confirmation, type Outcome } from './questions'
export { reasonOf, showRefusal } from './refusal'
export { toast } from './toasts'
