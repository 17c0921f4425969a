const matchesIn = (sources: readonly string[], pattern: RegExp) =>
  new Set(sources.flatMap(text => text.match(pattern) ?? []))

/**
 * Returns functions that check whether source code uses the text with a certain key. In the code, a key can have
 * variable parts, as in `modals.newclient.ways.${way}.TITLE`. These parts can only stand for words that occur in the
 * code, unless `isAnyWord` is true.
 */
export const findUsedTexts = (sources: readonly string[], isAnyWord = false) => {
  const mentions = matchesIn(sources, /[\w.-]+/g)
  const words = new Set([...mentions].flatMap(text => text.toLowerCase().split('.')))
  const patterns = [
    ...matchesIn(sources, /(?<=`)(?:[\w.-]|\$\{[^`}]*\})*\$\{[^`}]*\}(?:[\w.-]|\$\{[^`}]*\})*(?=`)/g),
  ]
    .filter(template => /^\w+\.|[A-Z]/.test(template.replace(/\$\{.*?\}/g, '')))
    .map(template => template.replaceAll('.', '\\.').replace(/(\$\{.*?\}){2,}/g, '[\\w.-]+'))
    .map(template => template.replace(/\$\{.*?\}/g, '([\\w.-]+)'))
    .map(pattern => new RegExp(`^${pattern}$`))
  const isWord = (part: string) =>
    isAnyWord || part.split('.').every(word => /^\d+$/.test(word) || words.has(word.toLowerCase()))
  const isMentioned = (text: string) =>
    mentions.has(text) || patterns.some(pattern => pattern.exec(text)?.slice(1).every(isWord))
  /**
   * Whether the code contains the start and the end of the key separately, as in
   * `textsAfter('clients.table')('NORESULTS')`.
   */
  const isMentionedInParts = (key: string) =>
    [...key.matchAll(/\./g)].some(
      ({ index }) => mentions.has(key.slice(0, index)) && isMentioned(key.slice(index + 1)),
    )
  return { isMentioned, isUsed: (key: string) => isMentioned(key) || isMentionedInParts(key) }
}
