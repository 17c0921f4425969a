/**
 * Checks which folders import from which. Each folder is a layer, and imports only from lower ones. An area imports from
 * another area only what its `index.ts` exports. `docs/architecture.md` shows the layers.
 */
import { dirname, join, relative, sep } from 'node:path'
import { fileURLToPath } from 'node:url'

const PAGE = join(dirname(fileURLToPath(import.meta.url)), 'src')
const SERVER = join(PAGE, '../server')

/** From the lowest to the highest. "entrance" stands for the files directly in `src`. */
const PAGE_LAYERS = ['both', 'collections', 'i18n', 'core', 'kit', 'frame', 'areas', 'entrance']
const SERVER_LAYERS = [
  'store',
  'time',
  'work',
  'rights',
  'connection',
  'mails',
  'http',
  'areas',
  'demo',
  'olderData',
]
const isHigher = (layers, target, own) => layers.includes(own) && layers.indexOf(target) > layers.indexOf(own)

/** Areas of the page that others use. They import from each other, but from no other area. */
const SHARED_AREAS = [
  'library',
  'messaging',
  'prices',
  'program-weeks',
  'session-types',
  'sharing',
  'tasks',
  'videos',
  'vouchers',
].map(name => `areas/${name}`)

/** Returns the layer or the area of a file: `areas/clients/list/clients.vue` is in `areas/clients`. */
const folderOf = path => /^(?:areas\/)?[^/.]+(?=\/|$)/.exec(path)?.[0] ?? 'entrance'

const pathInPage = path => relative(PAGE, path).split(sep).join('/')

/**
 * Returns the error for importing `source` in a file of the page, or undefined if this is allowed. `isLazy` is true for
 * `import()`.
 */
const errorInPage = (file, source, isLazy) => {
  const isRelative = source.startsWith('.')
  if (!isRelative && !source.startsWith('@/')) return undefined
  const target = isRelative ? pathInPage(join(PAGE, dirname(file), source)) : source.slice(2)
  if (target.startsWith('..')) return 'The page must not import from the server. Use call() and subscribe().'
  const [own, other] = [folderOf(file), folderOf(target)]
  if (own === other) return undefined
  if (own === 'both') return 'The server uses this file, too, so it may only import from "both".'
  // The frame may load a dialog of an area when it is opened.
  if (isLazy && own === 'frame') return undefined
  if (isHigher(PAGE_LAYERS, other.split('/')[0], own.split('/')[0]))
    return `"${other}" is a higher layer than "${own}", which must not import from it.`
  if (isRelative) return `Import from "@/${target}".`
  if (!other.startsWith('areas/')) return undefined
  if (SHARED_AREAS.includes(own) && !SHARED_AREAS.includes(other))
    return 'A shared area may only import from other shared areas.'
  if (target === other) return undefined
  if (own === 'entrance' && target === `${other}/routes`) return undefined
  return `Import from "@/${other}": only what its index.ts exports may be used in other areas.`
}

const errorInServer = (file, source) => {
  if (/^(@|(\.\.\/)+src)\/(?!both\/|i18n\/keys$)/.test(source))
    return 'The server may only import "@/both" and the types of "@/i18n/keys".'
  if (!source.startsWith('.')) return undefined
  const [layer, own, isInArea] = file.split('/')
  const [targetLayer, other, targetFile] = join(dirname(file), source).split(sep)
  if (own && isHigher(SERVER_LAYERS, targetLayer, layer))
    return `"${targetLayer}" is a higher layer than "${layer}", which must not import from it.`
  if (layer !== 'areas' || targetLayer !== 'areas' || !isInArea || !targetFile || other === own)
    return undefined
  return `Import from "../${other}": only what its index.ts exports may be used in other areas.`
}

/** Files that an index exports must not import from that index, because that is a cycle. */
const importsOwnIndex = (filename, source) => {
  if (/(\.showcase\.vue|\.test\.ts|testing\.ts)$/.test(filename)) return false
  const target = source.startsWith('@/') ? join(PAGE, source.slice(2)) : join(dirname(filename), source)
  const isModule = source.startsWith('.') || source.startsWith('@/')
  return isModule && `${dirname(filename)}${sep}`.startsWith(`${target.replace(/[/\\](index)?$/, '')}${sep}`)
}

export default {
  create(context) {
    const { filename } = context
    const errorFor = filename.startsWith(SERVER)
      ? source => errorInServer(relative(SERVER, filename).split(sep).join('/'), source)
      : (source, isLazy) => errorInPage(pathInPage(filename), source, isLazy)
    const check = node => {
      if (node.source?.type !== 'Literal') return
      const source = String(node.source.value)
      const isLazy = node.type === 'ImportExpression'
      const message =
        node.importKind !== 'type' && !isLazy && importsOwnIndex(filename, source)
          ? 'Import from the file itself, not from the index above it.'
          : errorFor(source, isLazy)
      if (message) context.report({ node: node.source, message })
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    }
  },
}
