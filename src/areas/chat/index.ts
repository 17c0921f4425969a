export { openChatsHistory } from './history'
export { sendResultComment } from './resultComment'
