export { recordActivity, NEWEST_TASKS, recalculateComplianceClient } from './compliance'
