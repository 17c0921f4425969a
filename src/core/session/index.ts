import { shallowReactive } from 'vue'
import { frozenCopy } from '@/both/frozen'
import { openChannel } from './channels'
import { erase, readStored, store } from './storage'
import { storedSignIn } from './storedSignIn'
import { areEqual } from './values'

export { inTab } from './browserStorage'
export { onlyHere } from './storage'
export { windowKey } from './windowKey'

interface Options {
  /** Persistent, for this account or for whoever uses this device; without it the value is gone at a reload. */
  keep?: 'account' | 'device'
  /** Else plain values end at the sign-out, and persistent ones outlive it. */
  endsAtSignOut?: boolean
  /** Of a persistent value: the other windows of the same browser follow every change. */
  everywhere?: boolean
  /** What somebody has written, and nobody else has yet: whoever may lose it is told. */
  isWork?: boolean
}

export interface SessionKey<T, Unset = undefined> {
  readonly name: string
  /** Frozen: whoever wants to change it copies it. Reading it in a template or a computed follows it. */
  readonly value: T | Unset
  set(value: T | undefined): void
  /** Covers a persistent value until the next reload, `set` or `clear`. */
  setPlain(value: T | undefined): void
  clear(): void
}

interface Held {
  value: unknown
  endsAtSignOut: boolean
  isWork?: boolean
}

const layers = {
  plain: shallowReactive(new Map<string, Held>()),
  account: shallowReactive(new Map<string, Held>()),
  device: shallowReactive(new Map<string, Held>()),
}
type Layer = keyof typeof layers

let accountId: string | undefined
/** Whose persistent values are at hand. */
export const accountAtHand = () => accountId

const ownerOf = (layer: Layer) =>
  layer === 'device' ? 'device' : layer === 'account' ? accountId : undefined

const remove = (layer: Layer, name: string) => {
  if (!layers[layer].delete(name)) return
  const owner = ownerOf(layer)
  if (owner) erase(owner, name)
}

const put = (layer: Layer, name: string, value: unknown, { endsAtSignOut, isWork }: Omit<Held, 'value'>) => {
  if (value === undefined) return remove(layer, name)
  const before = layers[layer].get(name)
  if (before && areEqual(before.value, value)) return
  const held = { value: frozenCopy(value), endsAtSignOut, isWork }
  layers[layer].set(name, held)
  const owner = ownerOf(layer)
  if (owner) store({ owner, name, ...held })
}

interface News {
  layer: 'account' | 'device'
  owner: string
  name: string
  held?: Held
}
const windows = openChannel('session')
const tellWindows = (layer: News['layer'], name: string) => {
  const [owner, held] = [ownerOf(layer), layers[layer].get(name)]
  if (owner) windows?.postMessage({ layer, owner, name, held } satisfies News)
}
windows?.addEventListener('message', ({ data }: MessageEvent<News>) => {
  const { layer, owner, name, held } = data
  if (owner !== ownerOf(layer)) return
  if (held) layers[layer].set(name, { ...held, value: frozenCopy(held.value) })
  else layers[layer].delete(name)
})

export function sessionKey<T>(name: string, options: Options & { default: T }): SessionKey<T, never>
export function sessionKey<T>(name: string, options?: Options): SessionKey<T>
export function sessionKey<T>(name: string, options: Options & { default?: T } = {}): SessionKey<T> {
  const { keep, endsAtSignOut = !keep, everywhere, isWork } = options
  const unset = frozenCopy(options.default)
  const setPlain = (value: T | undefined) =>
    put('plain', name, value, { endsAtSignOut: !!keep || endsAtSignOut })
  const set = (value: T | undefined) => {
    if (!keep) return setPlain(value)
    const before = layers[keep].get(name)
    put(keep, name, value, { endsAtSignOut, isWork })
    if (everywhere && layers[keep].get(name) !== before) tellWindows(keep, name)
    remove('plain', name)
  }
  return {
    name,
    get value() {
      const held = layers.plain.get(name) ?? (keep && layers[keep].get(name))
      return held ? (held.value as T) : unset
    },
    set,
    setPlain,
    clear: () => set(undefined),
  }
}

/** For names that end in an id: `sessionKeys<Draft>('autosaveWorkout-')(eventId).value`. */
export const sessionKeys =
  <T>(prefix: string, options?: Options) =>
  (id: string) =>
    sessionKey<T>(prefix + id, options)

/** The names of the account's persistent values that begin so. */
export const keptNames = (prefix: string) =>
  [...layers.account.keys()].filter(name => name.startsWith(prefix))

const fill = async (layer: 'account' | 'device', owner: string) => {
  const stored = await readStored(owner)
  if (ownerOf(layer) !== owner) return
  for (const { name, value, endsAtSignOut } of stored) {
    if (!layers[layer].has(name)) layers[layer].set(name, { value: frozenCopy(value), endsAtSignOut })
  }
}

/** Brings an account's persistent values to hand. */
export const enterAccount = async (userId: string) => {
  if (accountId === userId) return
  accountId = userId
  layers.account.clear()
  await fill('account', userId)
}

/** What ends at the sign-out is gone for good; the rest waits for its owner. */
export const leaveAccount = () => {
  for (const [layer, values] of Object.entries(layers)) {
    for (const [name, { endsAtSignOut }] of values) if (endsAtSignOut) remove(layer as Layer, name)
  }
  accountId = undefined
  layers.account.clear()
}

/** Before anything reads a key. A browser whose storage does not answer must not keep the page from starting. */
export const loadSession = () => {
  const { userId } = storedSignIn() ?? {}
  const loaded = Promise.all([fill('device', 'device'), userId && enterAccount(userId)])
  return Promise.race([loaded, new Promise(resolve => setTimeout(resolve, 3000))]).then(() => {})
}
