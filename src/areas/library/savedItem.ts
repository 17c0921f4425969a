import { shallowRef } from 'vue'

/** What was saved last, for the list that is open: it shows it, whatever was looked for. */
export const savedItem = shallowRef<string>()
