export { archivingDate, giveProgram, isRunning } from './assignments'
export { programOf } from './permits'
export { comingPrograms } from './groupDays'
