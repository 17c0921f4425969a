export { looksAfter, renewMark } from './conversations'
export { tellResultComment } from './resultComment'
export { sendMessage } from './sendMessage'
export { sendingToMany } from './sendToMany'
