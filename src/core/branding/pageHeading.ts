import { ref } from 'vue'

/** The text of the heading that the current page shows. `src/frame/followHeading.ts` keeps it up to date. */
export const pageHeading = ref('')

/** The title of the browser window, for screens whose title differs from their heading. */
export const windowTitle = ref<string>()
