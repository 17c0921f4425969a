export { archivingDate, giveProgram } from './assignments'
export { plannedBy } from './permits'
