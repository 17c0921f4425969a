import { formatDiacriticString } from '@/both/plainText'

export { formatDiacriticString }

/** The first member of each list without accents, each followed by a blank. */
export const formatDiacritic = (...lists: (readonly unknown[])[]) =>
  lists.map(([first]) => `${formatDiacriticString(first)} `).join('')

const VOWELS: Record<string, string> = {
  a: '[a,á,à,ä]',
  e: '[e,é,ë]',
  i: '[i,í,ï]',
  o: '[o,ó,ö,ò]',
  u: '[u,ü,ú,ù]',
}
/** A pattern that finds the typed text also where its vowels carry accents. */
export const dbFormatDiacritics = (text: string) =>
  text
    .toLowerCase()
    .replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
    .replace(/[aeiou]/g, vowel => VOWELS[vowel]!)
