export { tellRefusals } from './refusals'
export { sayKept, saySent } from './saySent'
export { default as WaitingAt } from './WaitingAt.vue'
export { default as WaitingNote } from './WaitingNote.vue'
