export { exercisesOf } from './exercisesOf'
