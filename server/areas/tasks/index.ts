export { hasSameMessage, isAdapted, markAdapted } from './adapted'
export { markDone, onEventDue, planDelivery } from './deliveries'
export { openEventOfSameTask, restoreEvent, removeFromCalendar } from './sameTask'
