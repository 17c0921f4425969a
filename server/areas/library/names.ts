import type { Shape } from '@/both/contract/define'
import type { localText } from '@/both/contract/library'
import { settings } from '../../settings'
import { byName } from '../../store/byName'

interface Named {
  readonly name: Shape<typeof localText>
}

/** Returns the name in a language, or else the default name. */
export const nameIn = ({ name }: Named, language = '') =>
  typeof name === 'string' ? name : name[language] || name.default || ''

/**
 * Returns a function that takes a language, and returns the function for sorting items by their name in this language.
 */
export const byLocalName = <Item extends Named & object>() => {
  const inDefault = byName<Item>(item => nameIn(item))
  const inLanguage = new Map(
    settings.languages.map(([language]) => [language, byName<Item>(item => nameIn(item, language))]),
  )
  return (language = '') => inLanguage.get(language) ?? inDefault
}
