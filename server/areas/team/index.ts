export { leaveGroups } from './memberRemoval'
