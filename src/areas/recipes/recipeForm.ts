import { mediaContent, mediaValues, type DescribedValues } from '@/areas/library'
import type { Recipe, RecipeContent } from '@/both/contract/recipes'

export const valuesOf = (recipe?: Recipe): DescribedValues => ({
  name: recipe?.name ?? '',
  description: recipe?.description ?? '',
  tags: [...(recipe?.tags ?? [])],
  ...mediaValues(recipe),
})

export const contentOf = ({ name, description, tags, ...media }: DescribedValues): RecipeContent => ({
  name: name.trim(),
  description,
  tags,
  ...mediaContent(media),
})
