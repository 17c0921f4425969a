export { addPost, plannedMembers } from './feed'
export { groupsOf, members, onGroupEnd, ownGroup } from './members'
export { eventOfPost, isSharedWith, takeOverPost } from './posts'
