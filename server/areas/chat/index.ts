export { looksAfter } from './conversations'
export { tellResultComment } from './resultComment'
export { ownFile, sendMessage } from './sendMessage'
export { sendingToMany } from './sendToMany'
