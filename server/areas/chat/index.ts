export { sendMessage } from './sendMessage'
