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
export {
  comingPosts,
  eventOfPost,
  giverIn,
  groupOfEvent,
  isSharedWith,
  leavePosts,
  looksAfter,
  originIn,
  planComingPost,
  takeOverPost,
} from './posts'
export { withoutOwnNotes } from './sharedResult'
