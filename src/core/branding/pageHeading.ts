import { ref } from 'vue'

/** What the page on screen is called; its layout keeps it up to date. */
export const pageHeading = ref('')

/** What a screen calls its window where its heading is no name, such as a welcome. */
export const windowTitle = ref<string>()
