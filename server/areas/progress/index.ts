export { recordActivity, NEWEST_TASKS, recalculateComplianceClient, removeActivity } from './compliance'
