export { archivingDate, giveProgram, takeOff } from './assignments'
export { plannedBy } from './permits'
