import { shallowRef } from 'vue'
import type { Chosen } from '@/areas/nutrition'
import { isReturning } from '@/core/routing'

const chosen = shallowRef<Chosen>({})

/**
 * Returns the options that the client has chosen to see. The choice is kept if the client opens a recipe and comes
 * back, and otherwise cleared.
 */
export const useChosenOptions = () => {
  if (!isReturning()) chosen.value = {}
  return chosen
}
