// Fails when something is exported that no other file takes.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

const filesIn = folder => readdirSync(folder, { recursive: true }).map(name => join(folder, name))
/** What is fetched later, and taken apart at once, reads as any other import. */
const read = path =>
  readFileSync(path, 'utf8').replace(/const (\{[^{}]*\}) = await import\(('[^']+')\)/g, 'import $1 from $2')
const texts = new Map(
  ['src', 'server', 'e2e', 'bench', 'scripts']
    .flatMap(filesIn)
    .concat('vite.config.ts')
    .filter(path => /\.(ts|vue|mjs)$/.test(path))
    .map(path => [path, read(path)]),
)
const fileOf = (from, source) => {
  const path = source.startsWith('@/') ? join('src', source.slice(2)) : join(dirname(from), source)
  return ['', '.ts', '/index.ts'].map(end => path + end).find(found => texts.has(found))
}

/** Each name of "type A, b as c", as it is called there and here. */
const namesIn = list =>
  Array.from(list.matchAll(/(?:\btype\s+)?(\w+)(?:\s+as\s+(\w+))?/g), ([, there, here = there]) => ({
    there,
    here,
  }))

const DECLARED = /^export (?:async )?(?:const|function|class|interface|type)\*? (\w+)/gm
const LISTED = /^export (?:type )?\{([^}]*)\}/gm
const isUsedHere = (text, name) => text.match(new RegExp(`\\b${name}\\b`, 'g')).length > 1
/** What a file needs itself may be exported besides; what it only hands on is for others. */
const exportsOf = text => [
  ...Array.from(text.matchAll(DECLARED), ([, name]) => name).filter(name => !isUsedHere(text, name)),
  ...Array.from(text.matchAll(LISTED), ([, list]) => namesIn(list).map(({ here }) => here)).flat(),
]

const TAKEN = /\b(import|export)\s([^'"`;()=:]*?)\sfrom\s+'([^']+)'|\bimport\(\s*'([^']+)'/g
/** What a file takes of others. Of a whole one it may take whatever it mentions. */
const takenBy = ([path, text]) =>
  Array.from(text.matchAll(TAKEN), ([, how, clause = '*', source, later]) => ({
    file: fileOf(path, source ?? later),
    names: /\{/.test(clause)
      ? namesIn(/\{([^}]*)/.exec(clause)[1]).map(({ there }) => there)
      : text.match(/\w+/g),
    isPassedOn: how === 'export' && clause.startsWith('*'),
  })).filter(({ file }) => file)
const taken = new Map([...texts].map(file => [file[0], takenBy(file)]))

const used = new Set()
const use = (file, names) => {
  for (const name of names) used.add(`${file} ${name}`)
  for (const next of taken.get(file)) if (next.isPassedOn) use(next.file, names)
}
for (const { file, names } of [...taken.values()].flat()) use(file, names)

const unused = [...texts].flatMap(([path, text]) =>
  exportsOf(text)
    .filter(name => !used.has(`${path} ${name}`))
    .map(name => `${path}: no other file takes "${name}"`),
)
console.log(unused.length ? unused.join('\n') : `${texts.size} files export only what others take`)
process.exitCode = unused.length ? 1 : 0
