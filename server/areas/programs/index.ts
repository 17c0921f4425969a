export { archivingDate, giveProgram } from './assignments'
