/**
 * Shows the items that the user has sent but the server has not received yet, for example because there is no
 * connection. The list `waiting` of the outbox (`src/core/outbox`) contains these items.
 */

export { warnIfNotStored } from './warnIfNotStored'
export { showRefusedItems } from './showRefusedItems'
export { showWillBeSent, showSaved } from './showSent'
export { textOf } from './textOf'
export { default as WaitingAt } from './WaitingAt.vue'
export { default as WaitingContent } from './WaitingContent.vue'
export { default as WaitingNote } from './WaitingNote.vue'
