export { copyOfType, ownTypes } from './typeCopies'
