export { alertMessage, confirm, showBriefly, showSuccess, type Confirmation, type Outcome } from './questions'
export { alertRefusal, reasonOf, showRefusal } from './refusal'
export { toast } from './toasts'
