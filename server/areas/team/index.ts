export { leaveGroups } from './passOn'
