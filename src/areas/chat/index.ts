export { openChatsHistory } from './history'
export { resultCommentHint, sendResultComment } from './resultComment'
