export { followUp, recalculateComplianceClient } from './compliance'
