import { mediaContent, mediaValues, type MediaValues } from '@/areas/library'
import type { Recipe, RecipeContent } from '@/both/contract/recipes'

export interface RecipeValues extends MediaValues {
  name: string
  description: string
  tags: string[]
}

export const valuesOf = (recipe?: Recipe): RecipeValues => ({
  name: recipe?.name ?? '',
  description: recipe?.description ?? '',
  tags: [...(recipe?.tags ?? [])],
  ...mediaValues(recipe),
})

export const contentOf = ({ name, description, tags, ...media }: RecipeValues): RecipeContent => ({
  ...{ name: name.trim(), description, tags },
  ...mediaContent(media),
})
