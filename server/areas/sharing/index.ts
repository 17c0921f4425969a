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
  selectedClients,
  UNASSIGNED,
} from './clientQuery'
export { firstDay } from './firstDay'
export { canBeGiven } from './giving'
export { meantClients, meantSelector } from './meantClients'
export { countReached, refuseMissing } from './missing'
export { noteAutomationsLeft } from './notesLeft'
