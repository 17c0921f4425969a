/**
 * Shows what the user has sent and the server does not have yet, for example because the connection is missing. These
 * items are in `waiting` of the outbox.
 */

export { warnIfNotStored } from './onlyHere'
export { tellRefusals } from './refusals'
export { sayKept, saySent } from './saySent'
export { textOf } from './textOf'
export { default as WaitingAt } from './WaitingAt.vue'
export { default as WaitingContent } from './WaitingContent.vue'
export { default as WaitingNote } from './WaitingNote.vue'
