export { editAutomations } from './automationEdits'
export {
  APART,
  ARCHIVED,
  bySearch,
  calculatedClients,
  calculatedClientsOfTeam,
  findClients,
  inOrder,
  NO_EXAMPLE,
  NOT_APART,
  NOT_ARCHIVED,
  UNASSIGNED,
} from './clientQuery'
export { firstDay } from './firstDay'
export { canBeGiven } from './giving'
export { listedClients, selectAudience, meantSelector, presentClients, selectedClients } from './meantClients'
export { checkAllReached } from './missingClients'
export { addMissingAutomationsNote } from './automationNotes'
