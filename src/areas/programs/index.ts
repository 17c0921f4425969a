export { confirmGroupSessions } from './groupSessions'
export { openProgramOfClient, openProgramToApprove, openProgramView } from './openers'
export { programDays, programName } from './programDays'
