export { openProgramOfClient, openProgramToValidate, openProgramView } from './openers'
