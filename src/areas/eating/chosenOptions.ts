import { shallowRef } from 'vue'
import type { Chosen } from '@/areas/nutrition'
import { isReturning } from '@/core/routing'

const chosen = shallowRef<Chosen>({})

/** Which options of a plan the client reads: they are kept for who comes back from a recipe. */
export const useChosenOptions = () => {
  if (!isReturning()) chosen.value = {}
  return chosen
}
