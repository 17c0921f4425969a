export {
  openAssignment,
  openProgramOfClient,
  openProgramToValidate,
  openProgramView,
  openUnassignment,
  type SharedItem,
} from './openers'
export { sharingActions } from './sharing/actions'
