import { ref } from 'vue'

/** What the page on screen is called; its layout keeps it up to date. */
export const pageHeading = ref('')
