export { signUpClient } from './signUpClient'
