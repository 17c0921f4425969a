export { addPost, forgetReactions, personOf, plannedMembers } from './feed'
export {
  groupsEnteredBy,
  groupsOf,
  isMember,
  memberIds,
  members,
  onGroupEnd,
  onGroupOpening,
  ownGroup,
  permitPublishing,
} from './members'
export { comingPosts, giverIn, leavePosts, looksAfter, planComingPost } from './plannedPosts'
export { groupOfEvent, isSharedWith, linkPost, originIn, takeOverPost } from './posts'
export { withoutOwnNotes } from './sharedResult'
