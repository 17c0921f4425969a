export { followUp, markActive, recalculateComplianceClient } from './compliance'
