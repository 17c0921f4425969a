import { storedFileLink } from '@/collections'

/** The pictures that come with the app. All other pictures are files with an id. */
export const BUILT_IN_IMAGES = [1, 2, 3, 4].map(number => `/img/livesession${number}.jpg`)

/** Returns the address of a picture. `image` is the path of a built-in picture, or the id of a file. */
export const linkOfEventImage = (image: string, version?: string) =>
  BUILT_IN_IMAGES.includes(image) ? image : storedFileLink('Images', image, version)
