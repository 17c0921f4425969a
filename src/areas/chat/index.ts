export { openChatsHistory } from './history'
export { resultCommentHint } from './resultComment'
