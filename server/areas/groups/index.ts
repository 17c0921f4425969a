export { addPost, forgetReactions, personOf, plannedMembers } from './feed'
export {
  groupsEnteredBy,
  groupsOf,
  isMember,
  memberIds,
  members,
  onGroupRemoval,
  onMembershipChange,
  ownGroup,
  permitPublishing,
} from './members'
export { comingPosts, giverIn, removeComingPosts, looksAfter, planComingPost } from './plannedPosts'
export { groupOfEvent, isSharedWith, linkPost, groupReference, takeOverPost } from './posts'
export { withoutOwnNotes } from './sharedResult'
