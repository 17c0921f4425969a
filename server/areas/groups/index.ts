export { addPost, plannedMembers } from './feed'
export { groupsOf, members, ownGroup } from './members'
export { eventOfPost, isSharedWith, takeOverPost } from './posts'
