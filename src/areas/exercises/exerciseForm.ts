import { mediaContent, mediaValues, type DescribedValues } from '@/areas/library'
import type { Exercise, ExerciseContent } from '@/both/contract/exercises'
import { getLang, selectByLang } from '@/core/helpers/lang'
import { stillOf } from '@/kit/media'

/** What the form starts with: the texts in the reader's language. */
export const valuesOf = (exercise?: Exercise, newName = ''): DescribedValues => ({
  name: selectByLang(exercise?.name) ?? newName,
  description: selectByLang(exercise?.description) ?? '',
  tags: [...(selectByLang(exercise?.tags) ?? [])],
  ...mediaValues(exercise),
})

/** What is sent of it. */
export const contentOf = ({ name, description, tags, ...media }: DescribedValues): ExerciseContent => {
  const inLanguage = <T>(value: T) => ({ [getLang() ?? 'es']: value, default: value })
  const { url, images } = mediaContent(media)
  return {
    name: inLanguage(name),
    description: inLanguage(description),
    tags: inLanguage(tags),
    ...{ url, images, thumbnailUrl: stillOf(url) },
  }
}

/** Those that only one of the lists has, the new ones first. */
export const changedTags = (before: readonly string[], after: readonly string[]) => [
  ...after.filter(tag => !before.includes(tag)),
  ...before.filter(tag => !after.includes(tag)),
]
