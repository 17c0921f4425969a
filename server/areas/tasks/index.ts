export { hasSameWords, isAdapted, noteAdapted } from './adapted'
export { markDone, onItsTime, planDelivery } from './deliveries'
export { openTwinOf, restore, withdraw } from './sameTask'
