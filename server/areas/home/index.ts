export { meantFor, OF_REMINDERS } from './home'
