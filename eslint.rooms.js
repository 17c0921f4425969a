import { dirname, join, relative, sep } from 'node:path'
import { fileURLToPath } from 'node:url'

const SOURCES = join(dirname(fileURLToPath(import.meta.url)), 'src')

/** Rooms that several areas share. They know each other, and none of the areas above them. */
const SHARED = [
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

/** Each stands on those before it, and knows none of those behind it. */
const FLOORS = ['both', 'collections', 'i18n', 'core', 'kit', 'frame', 'areas', 'entrance']
const SERVER_FLOORS = ['store', 'time', 'work', 'connection', 'mails', 'http', 'areas', 'demo', 'olderData']
const isAbove = (floors, here, there) => floors.includes(here) && floors.indexOf(there) > floors.indexOf(here)

/** `areas/clients/list/clients.vue` stands in the room `areas/clients`. */
const roomOf = path => /^(?:areas\/)?[^/.]+(?=\/|$)/.exec(path)?.[0] ?? 'entrance'

const placeOf = path => relative(SOURCES, path).split(sep).join('/')

/** What is wrong with importing `source` from the file at `place`; nothing for packages and allowed ones. */
const faultOf = (place, source, isLater) => {
  const isRelative = source.startsWith('.')
  if (!isRelative && !source.startsWith('@/')) return undefined
  const target = isRelative ? placeOf(join(SOURCES, dirname(place), source)) : source.slice(2)
  if (target.startsWith('..')) return 'The page reaches the server by call() and subscribe().'
  const [here, there] = [roomOf(place), roomOf(target)]
  if (here === there) return undefined
  if (here === 'both') return 'The server uses this, too: it stands on nothing outside "both".'
  // A dialog that is loaded when it is opened may stand above.
  if (isLater && here === 'frame') return undefined
  if (isAbove(FLOORS, here.split('/')[0], there.split('/')[0]))
    return `"${there}" stands on "${here}", which knows nothing of it.`
  if (isRelative) return `Import from "@/${target}".`
  if (!there.startsWith('areas/') || target === there) return undefined
  if (here === 'entrance' && target === `${there}/routes`) return undefined
  if (SHARED.includes(here) && !SHARED.includes(there)) return 'Shared rooms know no area above them.'
  return `Of another area take what its index.ts offers: import from "@/${there}".`
}

const SERVER = join(SOURCES, '../server')

/** The same for the local server, whose areas are folders below `server/areas`. */
const serverFaultOf = (place, source) => {
  if (!source.startsWith('.')) return undefined
  const [floor, here, isInside] = place.split('/')
  const [target, there, file] = join(dirname(place), source).split(sep)
  if (here && isAbove(SERVER_FLOORS, floor, target))
    return `"${target}" stands on "${floor}", which knows nothing of it.`
  if (floor !== 'areas' || target !== 'areas' || !isInside || !file || there === here) return undefined
  return `Of another area take what its index.ts offers: import from "../${there}".`
}

/** What an index offers is for those outside its folder: files inside that ask it go in circles. */
const goesInCircles = (filename, source) => {
  if (/(\.showcase\.vue|\.test\.ts|testing\.ts)$/.test(filename)) return false
  const target = source.startsWith('@/') ? join(SOURCES, source.slice(2)) : join(dirname(filename), source)
  const isModule = source.startsWith('.') || source.startsWith('@/')
  return isModule && `${dirname(filename)}${sep}`.startsWith(`${target.replace(/[/\\](index)?$/, '')}${sep}`)
}

/** Keeps each area to itself: others reach it by what its index offers. */
export default {
  create(context) {
    const place = placeOf(context.filename)
    const isOfServer = context.filename.startsWith(SERVER)
    const serverPlace = relative(SERVER, context.filename).split(sep).join('/')
    const faultAt = (source, isLater) =>
      isOfServer ? serverFaultOf(serverPlace, source) : faultOf(place, source, isLater)
    const check = node => {
      if (node.source?.type !== 'Literal') return
      const source = String(node.source.value)
      const isAtOnce = node.importKind !== 'type' && node.type !== 'ImportExpression'
      const fault =
        isAtOnce && goesInCircles(context.filename, source)
          ? 'Import from the file itself, not from the index above it.'
          : faultAt(source, node.type === 'ImportExpression')
      if (fault) context.report({ node: node.source, message: fault })
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    }
  },
}
