import { picturesAmongOf } from '../library'

export const picturesAmong = picturesAmongOf('Exercises', 'exercisePhoto')
