import { formatDiacriticString } from '@/core/helpers/search'

/** Text as searches compare it: without accents and in lower case. */
export const plainText = (text: string) => formatDiacriticString(text).toLowerCase()
