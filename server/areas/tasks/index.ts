export { hasSameWords, isAdapted, noteAdapted } from './adapted'
export { markDone, onEventDue, planDelivery } from './deliveries'
export { openEventOfSameTask, restore, removeFromCalendar } from './sameTask'
