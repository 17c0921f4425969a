import { storedFileLink } from '@/collections'

/** The pictures that every session and every offer can have; others are named by the ids of their files. */
export const BUILT_IN_IMAGES = [1, 2, 3, 4].map(number => `/img/livesession${number}.jpg`)

/** The address of the picture that an item names. */
export const linkOfEventImage = (image: string, version?: string) =>
  BUILT_IN_IMAGES.includes(image) ? image : storedFileLink('Images', image, version)
