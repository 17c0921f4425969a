export { confirmGroupSessions } from './groupSessions'
export { openProgramOfClient, openProgramToValidate, openProgramView } from './openers'
export { programDays, programName } from './programDays'
