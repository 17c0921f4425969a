export { editAutomations } from './automationEdits'
export {
  APART,
  ARCHIVED,
  bySearch,
  calculatedClients,
  calculatedClientsOfTeam,
  findClients,
  sortClients,
  NO_EXAMPLE,
  NOT_APART,
  NOT_ARCHIVED,
  UNASSIGNED,
} from './clientQuery'
export { firstDay } from './firstDay'
export { registerGiving } from './giving'
export { listedClients, selectAudience, audienceSelector, presentClients, selectedClients } from './audience'
export { checkAllReached } from './missingClients'
export { addMissingAutomationsNote } from './automationNotes'
