/** What an exercise or a recipe shows: a video, or up to three pictures, or neither. */
export interface MediaValues {
  kind: 'video' | 'image' | 'none'
  url: string
  /** The ids of the pictures, each in its slot. */
  photos: (string | undefined)[]
}

interface StoredMedia {
  readonly url?: string | false
  readonly images?: readonly string[] | false
}

const kindOf = ({ url, images }: StoredMedia) => {
  if (url) return 'video'
  return images && images.length ? 'image' : 'none'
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
