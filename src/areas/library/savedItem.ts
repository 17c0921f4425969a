import { shallowRef } from 'vue'

/** The id of the item that was saved last. The open list shows it even if it is not on the current page. */
export const savedItem = shallowRef<string>()
