import { videoOf } from '@/both/videoAddress'
import { webAddress } from '@/core/helpers/webAddress'
import type { Pictured } from '@/kit/media'

/** The data of a library item that its card shows. */
export interface CardItem extends Pictured {
  readonly _id: string
  readonly name: string
  readonly tags?: readonly string[]
}

/** The media of an exercise or a recipe: a video, or up to three pictures, or none. */
export interface MediaValues {
  kind: 'video' | 'image' | 'none'
  url: string
  /** The ids of the pictures. Empty slots are undefined. */
  photos: (string | undefined)[]
}

/** The values that exercises and recipes have in common. */
export interface DescribedValues extends MediaValues {
  name: string
  description: string
  tags: string[]
}

export interface StoredMedia {
  readonly url?: string | false
  readonly images?: readonly string[] | false
}

const kindOf = ({ url, images }: StoredMedia) => {
  if (url) return 'video'
  return images && images.length ? 'image' : 'none'
}

/**
 * Returns the media to show: the video at `url`, a link if the video cannot be played on the page, or the pictures if
 * there is no `url`.
 */
export const mediaOf = ({ url, images }: StoredMedia) => {
  if (url) {
    return videoOf(url)
      ? { kind: 'video' as const, url }
      : { kind: 'link' as const, url, address: webAddress(url) }
  }
  return images && images.length ? { kind: 'image' as const, images } : { kind: 'none' as const }
}

/** The initial values for `MediaFields`. */
export const mediaValues = (item?: StoredMedia): MediaValues => ({
  kind: item ? kindOf(item) : 'video',
  url: item?.url || '',
  photos: [0, 1, 2].map(slot => (item?.images || [])[slot]),
})

/** Converts the values of the form to the fields that the server stores. */
export const mediaContent = ({ kind, url, photos }: MediaValues) => ({
  url: kind === 'video' && url.trim(),
  images: kind === 'image' && photos.filter(id => id !== undefined),
})
