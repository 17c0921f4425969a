import { mediaContent, mediaValues, type DescribedValues } from '@/areas/library'
import type { Exercise, ExerciseContent } from '@/both/contract/exercises'
import { getLang, selectByLang } from '@/core/helpers/lang'
import { stillOf } from '@/kit/media'

/** The initial values of the form, with texts in the user's language. */
export const valuesOf = (exercise?: Exercise, newName = ''): DescribedValues => ({
  name: selectByLang(exercise?.name) ?? newName,
  description: selectByLang(exercise?.description) ?? '',
  tags: [...(selectByLang(exercise?.tags) ?? [])],
  ...mediaValues(exercise),
})

/** Converts the form to the content that the server stores. The texts are stored under the user's language. */
export const contentOf = ({ name, description, tags, ...media }: DescribedValues): ExerciseContent => {
  const inLanguage = <T>(value: T) => ({ [getLang() ?? 'es']: value, default: value })
  const { url, images } = mediaContent(media)
  return {
    name: inLanguage(name),
    description: inLanguage(description),
    tags: inLanguage(tags),
    url,
    images,
    thumbnailUrl: stillOf(url),
  }
}

/** Returns the added tags, and then the removed tags. */
export const changedTags = (before: readonly string[], after: readonly string[]) => [
  ...after.filter(tag => !before.includes(tag)),
  ...before.filter(tag => !after.includes(tag)),
]
