import { shallowRef } from 'vue'
import { callQuietly } from '@/core/connection'
import { retryWhenOnline } from '@/kit/messages'

/** The tags of all recipes that the user can read, independent of the search. */
export const recipeTags = shallowRef<readonly string[]>([])

export const fetchRecipeTags = async () => {
  try {
    recipeTags.value = await callQuietly('allRecipeTags')
  } catch (reason) {
    retryWhenOnline(reason, fetchRecipeTags)
  }
}
