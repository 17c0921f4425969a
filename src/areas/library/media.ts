import { videoOf } from '@/both/videoAddress'
import { webAddress } from '@/core/helpers/webAddress'
import type { Pictured } from '@/kit/media'

/** What stands on a card. */
export interface CardItem extends Pictured {
  readonly _id: string
  readonly name: string
  readonly tags?: readonly string[]
}

/** What an exercise or a recipe shows: a video, or up to three pictures, or neither. */
export interface MediaValues {
  kind: 'video' | 'image' | 'none'
  url: string
  /** The ids of the pictures, each in its slot. */
  photos: (string | undefined)[]
}

/** What is told of an exercise, and of a recipe. */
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

/** What there is to see of it. A link wins over pictures; on a site without a player it stays a link. */
export const mediaOf = ({ url, images }: StoredMedia) => {
  if (url) {
    return videoOf(url)
      ? { kind: 'video' as const, url }
      : { kind: 'link' as const, url, address: webAddress(url) }
  }
  return images && images.length ? { kind: 'image' as const, images } : { kind: 'none' as const }
}

/** What a form starts with, for MediaFields. */
export const mediaValues = (item?: StoredMedia): MediaValues => ({
  kind: item ? kindOf(item) : 'video',
  url: item?.url || '',
  photos: [0, 1, 2].map(slot => (item?.images || [])[slot]),
})

/** What is sent of it. */
export const mediaContent = ({ kind, url, photos }: MediaValues) => ({
  url: kind === 'video' && url.trim(),
  images: kind === 'image' && photos.filter(id => id !== undefined),
})
