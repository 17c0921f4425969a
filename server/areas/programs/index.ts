export { archivingDate, giveProgram, takeOff } from './assignments'
