export { cancelCardSubscription } from './cards'
