import { pictureFinder } from '../library'

export const findPictures = pictureFinder('Exercises', 'exercisePhoto')
