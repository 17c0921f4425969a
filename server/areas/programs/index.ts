export { archivingDate, giveProgram } from './assignments'
export { programOf } from './permits'
export { comingPrograms } from './groupDays'
