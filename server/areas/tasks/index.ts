export { markDone, onItsTime, planDelivery } from './deliveries'
