export { followUp, NEWEST_TASKS, recalculateComplianceClient } from './compliance'
