export { remindersFor, OF_REMINDERS } from './home'
