import { allPicturesOf } from '../library'

export const allPictures = allPicturesOf('Exercises', 'exercisePhoto')
