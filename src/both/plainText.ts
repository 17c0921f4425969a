/** The value as text without accents; its letter case stays. */
export const formatDiacriticString = (value: unknown) =>
  String(value ?? '')
    .normalize('NFD')
    .replace(/\p{Diacritic}/gu, '')

/** Text as searches compare it: without accents and in lower case. */
export const plainText = (text: string) => formatDiacriticString(text).toLowerCase()

/** Whether a text holds what somebody has typed. */
export const holdsText = (text: string, typed: string) => plainText(text).includes(plainText(typed.trim()))
