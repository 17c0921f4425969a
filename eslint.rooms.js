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

/** `areas/clients/list/clients.vue` stands in the room `areas/clients`. */
const roomOf = path => /^(?:areas\/)?[^/.]+(?=\/|$)/.exec(path)?.[0] ?? 'entrance'

const placeOf = path => relative(SOURCES, path).split(sep).join('/')

/** What is wrong with importing `source` from the file at `place`; nothing for packages and allowed ones. */
const faultOf = (place, source) => {
  const isRelative = source.startsWith('.')
  if (!isRelative && !source.startsWith('@/')) return undefined
  const target = isRelative ? placeOf(join(SOURCES, dirname(place), source)) : source.slice(2)
  if (target.startsWith('..')) return 'The page reaches the server by call() and subscribe().'
  const [here, there] = [roomOf(place), roomOf(target)]
  if (here === there) return undefined
  if (here === 'both') return 'The server uses this, too: it stands on nothing outside "both".'
  if (isRelative) return `Import from "@/${target}".`
  if (!there.startsWith('areas/') || target === there) return undefined
  if (place === 'core/routing/screens.ts' && target === `${there}/routes`) return undefined
  if (here === 'kit' || here === 'core') return `Areas stand on "${here}", which knows none of them.`
  if (SHARED.includes(here) && !SHARED.includes(there)) return 'Shared rooms know no area above them.'
  return `Of another area take what its index.ts offers: import from "@/${there}".`
}

const SERVER = join(SOURCES, '../server/areas')

/** The same for the local server, whose areas are folders below `server/areas`. */
const serverFaultOf = (place, source) => {
  const [here, isInside] = place.split('/')
  const [there, file] = source.startsWith('.') ? join(dirname(place), source).split(sep) : []
  if (!isInside || !file || there === '..' || there === here) return undefined
  return `Of another area take what its index.ts offers: import from "../${there}".`
}

/** Keeps each area to itself: others reach it by what its index offers. */
export default {
  create(context) {
    const place = placeOf(context.filename)
    const isOfServer = context.filename.startsWith(SERVER)
    const serverPlace = relative(SERVER, context.filename).split(sep).join('/')
    const faultAt = source => (isOfServer ? serverFaultOf(serverPlace, source) : faultOf(place, source))
    const check = node => {
      const fault = node.source?.type === 'Literal' && faultAt(String(node.source.value))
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
