export { draftsOf, type Drafts, type Writing } from './drafts'
export { offerDrafts } from './offerDrafts'
export { useWriting } from './useWriting'
