export { addPost, plannedMembers } from './feed'
export { groupsOf, isMember, memberIds, members, onGroupEnd, ownGroup } from './members'
export {
  eventOfPost,
  groupOfEvent,
  isSharedWith,
  looksAfter,
  originIn,
  planComingPosts,
  takeOverPost,
} from './posts'
