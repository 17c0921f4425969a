export { HAS_HAPPENED, meantFor, OF_REMINDERS } from './home'
