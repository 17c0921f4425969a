import { shallowRef } from 'vue'
import type { Chosen } from '@/areas/nutrition'
import { isReturning } from '@/core/routing'

const chosen = shallowRef<Chosen>({})

/**
 * Returns the options that the client has chosen to see. They are kept while the client reads a recipe and comes back.
 */
export const useChosenOptions = () => {
  if (!isReturning()) chosen.value = {}
  return chosen
}
