// Fails if a text is missing in a language, if the translations of a text contain different `{{values}}`, if a text is
// not used, or if an error code of the server has no text. Types check that each key has a text: see src/i18n/keys.ts.
import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { findUsedTexts } from './usedTexts.ts'

const LANGUAGES = ['es', 'en']

const flatten = (texts, path) =>
  typeof texts === 'string'
    ? [[path, texts]]
    : Object.entries(texts).flatMap(([name, text]) => flatten(text, `${path}.${name}`))

const readTexts = (language, part) => {
  const folder = join('src/i18n', language, part)
  const files = readdirSync(folder).filter(name => name.endsWith('.json'))
  return new Map(
    files.flatMap(name =>
      flatten(JSON.parse(readFileSync(join(folder, name), 'utf8')), basename(name, '.json')),
    ),
  )
}
/**
 * Returns the texts of each language. `part` is '' for the texts of the pages, and 'server' for the texts that only the
 * server uses.
 */
const textsOf = part => Object.fromEntries(LANGUAGES.map(language => [language, readTexts(language, part)]))
const texts = textsOf('')

/** A conditional part of a text, as in mails: `{{#end}}until {{end}}{{/end}}`. */
const PART = /\{\{[#^](\w+)([=>]1)?\}\}.*?\{\{\/\1\}\}/g
const isUnfinished = text => /\{\{\W/.test(text.replace(PART, ''))
const valuesIn = text => [...new Set(text.match(/(?<=\{\{[#^]?)\w+/g))].sort()

const sources = ['src', 'server'].flatMap(folder =>
  readdirSync(folder, { recursive: true })
    .filter(name => /(?<!\.test)\.(ts|vue)$/.test(name))
    .map(name => [join(folder, name), readFileSync(join(folder, name), 'utf8')]),
)
const findAll = (pattern, isIn = () => true) =>
  new Set(sources.flatMap(([path, text]) => (isIn(path) ? text.match(pattern) : []) ?? []))
const { isMentioned, isUsed } = findUsedTexts(sources.map(([, text]) => text))

const faultOfPage = key => !isUsed(key) && 'is not used'

/**
 * Returns what is wrong with a text that only the server uses. For each `{{value}}` in the text, a server file that
 * uses the text must contain the name of the value.
 */
const faultOfServer = (key, values) => {
  const [file, name] = key.split('.')
  const mention = new RegExp(`'${file}\\.${name}'|\`${file}\\.\\$`)
  const filesWithText = sources.filter(([path, text]) => path.startsWith('server') && mention.test(text))
  if (!filesWithText.length || !isMentioned(`${file}.${name}`)) return 'is not used'
  const unknown = values.find(
    value => !filesWithText.some(([, text]) => new RegExp(`\\b${value}\\b`).test(text)),
  )
  return unknown && `contains the value "${unknown}", which the code on the server does not set`
}

const faultsOf = (texts, faultOf) => {
  const keys = new Set(LANGUAGES.flatMap(language => [...texts[language].keys()]))
  return [...keys].flatMap(key => {
    const missing = LANGUAGES.find(language => !texts[language].get(key))
    if (missing) return `src/i18n/${missing}: the text "${key}" is missing`
    const unfinished = LANGUAGES.find(language => isUnfinished(texts[language].get(key)))
    if (unfinished) return `src/i18n/${unfinished}: a conditional part of "${key}" is not closed`
    const [spanish, english] = LANGUAGES.map(language => valuesIn(texts[language].get(key)))
    if (spanish.join() !== english.join())
      return `src/i18n: "${key}" contains ${spanish.join(', ') || 'no values'} in es, ${english.join(', ') || 'no values'} in en`
    const fault = faultOf(key, spanish)
    return fault ? `src/i18n: "${key}" ${fault}` : []
  })
}

/** Error codes that need no text, because the page builds the text from the other fields of the error. */
const CODES_WITHOUT_TEXT = ['couponCode', 'notAllYours']
const codes = findAll(/(?<=\b(refuse\(\s*|gone: )')\w+(?=')/g, path => path.startsWith('server'))
const unknownRefusals = [...codes]
  .filter(code => !CODES_WITHOUT_TEXT.includes(code) && !texts.es.has(`refusals.${code.toUpperCase()}`))
  .map(code => `src/i18n: the text "refusals.${code.toUpperCase()}" for refuse('${code}') is missing`)

/** The icons that CSS classes use. All other names of icons are checked by types. */
const { font } = JSON.parse(readFileSync('src/kit/icons/names.json', 'utf8'))
const icons = new Set(
  Object.entries(font).flatMap(([group, names]) => Object.keys(names).map(name => `${group}-${name}`)),
)
const unknownIcons = [...findAll(/(?<=icon-icon-)[a-z][\w-]*(?=['"`\s])/g)]
  .filter(icon => !icons.has(icon))
  .map(icon => `src: there is no icon "${icon}"`)

const serverTexts = textsOf('server')
const faults = [
  ...faultsOf(texts, faultOfPage),
  ...faultsOf(serverTexts, faultOfServer),
  ...unknownRefusals,
  ...unknownIcons,
]
console.log(
  faults.length
    ? faults.join('\n')
    : `${texts.es.size + serverTexts.es.size} texts, each in ${LANGUAGES.join(' and ')}`,
)
process.exitCode = faults.length ? 1 : 0
