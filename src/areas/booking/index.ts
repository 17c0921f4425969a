export { openLiveSession } from './openers'
