import type { Exercise, ExerciseContent } from '@/both/contract/exercises'
import { getLang, selectByLang } from '@/core/helpers/lang'
import { stillOf } from '@/kit/media'

export type MediaKind = 'video' | 'image' | 'none'

export interface ExerciseValues {
  name: string
  description: string
  tags: string[]
  kind: MediaKind
  url: string
  /** The ids of the pictures, each in its slot. */
  photos: (string | undefined)[]
}

const kindOf = ({ url, images }: Pick<Exercise, 'url' | 'images'>): MediaKind => {
  if (url) return 'video'
  return images && images.length ? 'image' : 'none'
}

/** What the form starts with: the texts in the reader's language. */
export const valuesOf = (exercise?: Exercise, newName = ''): ExerciseValues => ({
  name: selectByLang(exercise?.name) ?? newName,
  description: selectByLang(exercise?.description) ?? '',
  tags: [...(selectByLang(exercise?.tags) ?? [])],
  kind: exercise ? kindOf(exercise) : 'video',
  url: exercise?.url || '',
  photos: [0, 1, 2].map(slot => (exercise?.images || [])[slot]),
})

/** What is sent of it. */
export const contentOf = ({
  name,
  description,
  tags,
  kind,
  url,
  photos,
}: ExerciseValues): ExerciseContent => {
  const inLanguage = <T>(value: T) => ({ [getLang() ?? 'es']: value, default: value })
  const address = kind === 'video' && url.trim()
  return {
    name: inLanguage(name),
    description: inLanguage(description),
    tags: inLanguage(tags),
    url: address,
    images: kind === 'image' && photos.filter(id => id !== undefined),
    thumbnailUrl: stillOf(address),
  }
}

/** Those that only one of the lists has, the new ones first. */
export const changedTags = (before: readonly string[], after: readonly string[]) => [
  ...after.filter(tag => !before.includes(tag)),
  ...before.filter(tag => !after.includes(tag)),
]
