// Fails when a text is missing in either language, when its values differ, or when a refusal has none.
// That a key has a text is a matter of types: see src/i18n/keys.ts.
import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'

const LANGUAGES = ['es', 'en']

const flatten = (texts, path) =>
  typeof texts === 'string'
    ? [[path, texts]]
    : Object.entries(texts).flatMap(([name, text]) => flatten(text, `${path}.${name}`))

const readTexts = language => {
  const folder = join('src/i18n', language)
  const files = readdirSync(folder).filter(name => name.endsWith('.json'))
  return new Map(
    files.flatMap(name =>
      flatten(JSON.parse(readFileSync(join(folder, name), 'utf8')), basename(name, '.json')),
    ),
  )
}
const texts = Object.fromEntries(LANGUAGES.map(language => [language, readTexts(language)]))
const keys = [...new Set(LANGUAGES.flatMap(language => [...texts[language].keys()]))]

const valuesOf = text => [...new Set(text.match(/\{\{.*?\}\}/g))].sort().join(' ')

const faultOf = key => {
  const missing = LANGUAGES.find(language => !texts[language].get(key))
  if (missing) return `src/i18n/${missing}: no text for "${key}"`
  const [spanish, english] = LANGUAGES.map(language => valuesOf(texts[language].get(key)))
  return (
    spanish !== english &&
    `src/i18n: "${key}" takes ${spanish || 'no values'} in es, ${english || 'none'} in en`
  )
}

/** Their reasons are shown as the server gives them, or the page goes by the reason. */
const SHOWN_AS_GIVEN = ['badSize', 'couponCode']
const server = readdirSync('server', { recursive: true }).filter(name => /(?<!\.test)\.ts$/.test(name))
const codes = server.flatMap(name =>
  [...readFileSync(join('server', name), 'utf8').matchAll(/\brefuse\(\s*'(\w+)'/g)].map(([, code]) => code),
)
const unknownRefusals = [...new Set(codes)]
  .filter(code => !SHOWN_AS_GIVEN.includes(code) && !texts.es.has(`refusals.${code.toUpperCase()}`))
  .map(code => `server: no text "refusals.${code.toUpperCase()}" for who is refused with "${code}"`)

/** In a class of the page; everywhere else the name of an icon has a type. */
const { font } = JSON.parse(readFileSync('src/kit/icons/names.json', 'utf8'))
const icons = new Set(
  Object.entries(font).flatMap(([group, names]) => Object.keys(names).map(name => `${group}-${name}`)),
)
const unknownIcons = readdirSync('src', { recursive: true })
  .filter(name => /\.(vue|ts)$/.test(name))
  .flatMap(name =>
    [...readFileSync(join('src', name), 'utf8').matchAll(/icon-icon-([a-z][\w-]*)(?=['"`\s])/g)]
      .filter(([, icon]) => !icons.has(icon))
      .map(([, icon]) => `src/${name}: there is no icon "${icon}"`),
  )

const faults = [...keys.map(faultOf).filter(Boolean), ...unknownRefusals, ...unknownIcons]
console.log(faults.length ? faults.join('\n') : `${keys.length} texts, each in ${LANGUAGES.join(' and ')}`)
process.exitCode = faults.length ? 1 : 0
