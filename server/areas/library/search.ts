import { plainText } from '@/both/plainText'

/** Returns a function that says whether a name contains all words of the search, in any order. */
export const namedLike = (search: string) => {
  const words = plainText(search).split(/\s+/).filter(Boolean)
  return (name: string) => {
    const plain = plainText(name)
    return words.every(word => plain.includes(word))
  }
}

/** Returns a function that says whether an item has one of the tags (`or`) or all of them (`and`). */
export const taggedWith = (tags: readonly string[], andOr: 'or' | 'and' = 'or') => {
  const wanted = tags.map(tag => tag.toLowerCase())
  return (own: readonly string[] = []) => {
    if (!wanted.length) return true
    return andOr === 'and' ? wanted.every(tag => own.includes(tag)) : wanted.some(tag => own.includes(tag))
  }
}

const collator = new Intl.Collator('es')
export const compareNames = (one: string, other: string) => collator.compare(one, other)
