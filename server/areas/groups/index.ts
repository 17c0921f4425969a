export { addPost, plannedMembers } from './feed'
export { groupsOf, isMember, memberIds, members, onGroupEnd, ownGroup } from './members'
export {
  comingPosts,
  eventOfPost,
  groupOfEvent,
  isSharedWith,
  looksAfter,
  originIn,
  planComingPost,
  takeOverPost,
} from './posts'
