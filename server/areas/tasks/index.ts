export { hasSameWords, isAdapted, markAdapted } from './adapted'
export { markDone, onEventDue, planDelivery } from './deliveries'
export { openEventOfSameTask, restore, removeFromCalendar } from './sameTask'
