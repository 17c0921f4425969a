export { isSharedWith, takeOverPost } from './posts'
