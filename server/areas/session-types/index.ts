export { copyOfType, copiesOfTypes } from './typeCopies'
