import type { Shape } from '@/both/contract/define'
import type { localText } from '@/both/contract/library'
import { settings } from '../../settings'
import { byName } from '../../store/byName'

interface Named {
  readonly name: Shape<typeof localText>
}

export const nameIn = ({ name }: Named, language = '') =>
  typeof name === 'string' ? name : name[language] || name.default || ''

/** Lists by their names in the reader's language; see `byName`. */
export const byLocalName = <Item extends Named & object>() => {
  const inDefault = byName<Item>(item => nameIn(item))
  const inLanguage = new Map(
    settings.languages.map(([language]) => [language, byName<Item>(item => nameIn(item, language))]),
  )
  return (language = '') => inLanguage.get(language) ?? inDefault
}
