import { ref } from 'vue'

/** The heading of the current page. Set by its layout. */
export const pageHeading = ref('')

/** The title of the browser window, if a screen wants another one than its heading. */
export const windowTitle = ref<string>()
