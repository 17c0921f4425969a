export { openChatsHistory } from './chatsHistory'
export { resultCommentHint } from './resultComment'
