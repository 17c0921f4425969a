/** Removes the accents of a text, but keeps upper and lower case. */
export const formatDiacriticString = (value: unknown) =>
  String(value ?? '')
    .normalize('NFD')
    .replace(/\p{Diacritic}/gu, '')

/** Prepares a text for searching: without accents, in lower case. */
export const plainText = (text: string) => formatDiacriticString(text).toLowerCase()

/** Whether a text contains the search text. Ignores accents and case. */
export const containsText = (text: string, typed: string) => plainText(text).includes(plainText(typed.trim()))
