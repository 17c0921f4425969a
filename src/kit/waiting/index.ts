export { tellRefusals } from './refusals'
export { default as WaitingNote } from './WaitingNote.vue'
