export { addPost, removeReactions, personOf, plannedMembers } from './feed'
export {
  groupsEnteredBy,
  groupsOf,
  isMember,
  memberIds,
  memberSelector,
  onGroupRemoval,
  onMembershipChange,
  ownGroup,
  permitPublishing,
} from './members'
export { comingPosts, giverIn, removeComingPosts, looksAfter, planComingPost } from './plannedPosts'
export { groupOfEvent, isSharedWith, linkPost, groupReference, addPostToCalendar } from './posts'
export { withoutOwnNotes } from './sharedResult'
