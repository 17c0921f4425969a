import { shallowRef } from 'vue'
import { callQuietly } from '@/core/connection'
import { readLater } from '@/kit/messages'

/** Of all recipes that can be read, whatever is looked for. */
export const recipeTags = shallowRef<readonly string[]>([])

export const fetchRecipeTags = async () => {
  try {
    recipeTags.value = await callQuietly('allRecipeTags')
  } catch (reason) {
    readLater(reason, fetchRecipeTags)
  }
}
