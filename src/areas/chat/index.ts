export { sendResultComment } from './resultComment'
