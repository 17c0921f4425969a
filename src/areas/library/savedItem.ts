import { shallowRef } from 'vue'

/** The id of the item that was saved last. The open list shows this item at the top, even if it is on another page. */
export const savedItem = shallowRef<string>()
