import { shallowRef } from 'vue'
import type { ChosenOptions } from '@/areas/nutrition'
import { isReturning } from '@/core/routing'

const chosen = shallowRef<ChosenOptions>({})

/**
 * Returns the option that the client has chosen for each meal. The choice is kept while the client looks at a recipe,
 * and reset when the client opens a plan again.
 */
export const useChosenOptions = () => {
  if (!isReturning()) chosen.value = {}
  return chosen
}
