/**
 * Values that screens share, and that can outlive a reload. `sessionKey` defines a value by its name:
 *
 *     const subdomain = sessionKey<string>('subdomain', { keep: 'device' })
 *     subdomain.set('anna')
 *
 * Reading `subdomain.value` in a template or a computed is reactive. Without `keep`, a value is lost when the page is
 * reloaded. With `keep`, the value is stored in IndexedDB (`storage.ts`), for one account or for everyone on this
 * device.
 */
import { shallowReactive } from 'vue'
import { frozenCopy } from '@/both/frozen'
import { openChannel } from './channels'
import { erase, readStored, store } from './storage'
import { storedSignIn } from './storedSignIn'
import { areEqual } from './values'

export { inTab } from './browserStorage'
export { unstoredWork } from './storage'
export { windowKey } from './windowKey'

interface Options {
  /** Stores the value for this account, or for everyone who uses this device. Default: lost at a reload. */
  keep?: 'account' | 'device'
  /** Whether a sign-out deletes the value. Default: true without `keep`, false with `keep`. */
  endsAtSignOut?: boolean
  /** Whether other windows of this browser get every change. Only for stored values. */
  everywhere?: boolean
  /**
   * Whether the value is work that the server does not have yet. The user is warned if the browser cannot store the
   * value.
   */
  isWork?: boolean
}

export interface SessionKey<T, Unset = undefined> {
  readonly name: string
  /** Frozen: make a copy to change it. Reactive in templates and computed values. */
  readonly value: T | Unset
  set(value: T | undefined): void
  /**
   * Sets the value without storing it. The value is used instead of the stored value, until the next reload, `set` or
   * `clear`.
   */
  setPlain(value: T | undefined): void
  clear(): void
}

interface Held {
  value: unknown
  endsAtSignOut: boolean
  isWork?: boolean
}

/**
 * The values in memory, by name. Values in `account` and `device` are also stored. Values in `plain` are lost at a
 * reload. Until then, they hide stored values with the same name.
 */
const layers = {
  plain: shallowReactive(new Map<string, Held>()),
  account: shallowReactive(new Map<string, Held>()),
  device: shallowReactive(new Map<string, Held>()),
}
type Layer = keyof typeof layers

let accountId: string | undefined
/** The id of the account whose stored values are loaded. */
export const loadedAccountId = () => accountId

/** Returns the `owner` of the stored values of a layer (see `Stored`). */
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

/** A message to the other windows of this browser. Without `held`, the value was removed. */
interface News {
  layer: 'account' | 'device'
  owner: string
  name: string
  held?: Held
}
const channel = openChannel('session')
const tellWindows = (layer: News['layer'], name: string) => {
  const [owner, held] = [ownerOf(layer), layers[layer].get(name)]
  if (owner) channel?.postMessage({ layer, owner, name, held } satisfies News)
}
channel?.addEventListener('message', ({ data }: MessageEvent<News>) => {
  const { layer, owner, name, held } = data
  if (owner !== ownerOf(layer)) return
  if (held) layers[layer].set(name, { ...held, value: frozenCopy(held.value) })
  else layers[layer].delete(name)
})

export function sessionKey<T>(name: string, options: Options & { default: T }): SessionKey<T, never>
export function sessionKey<T>(name: string, options?: Options): SessionKey<T>
export function sessionKey<T>(name: string, options: Options & { default?: T } = {}): SessionKey<T> {
  const { keep, endsAtSignOut = !keep, everywhere, isWork } = options
  const defaultValue = frozenCopy(options.default)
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
      return held ? (held.value as T) : defaultValue
    },
    set,
    setPlain,
    clear: () => set(undefined),
  }
}

/** Like `sessionKey`, for values whose names end in an id: `sessionKeys<Draft>('autosaveWorkout-')(eventId).value`. */
export const sessionKeys =
  <T>(prefix: string, options?: Options) =>
  (id: string) =>
    sessionKey<T>(prefix + id, options)

/** The names of the account's stored values that begin with the prefix. */
export const storedNames = (prefix: string) =>
  [...layers.account.keys()].filter(name => name.startsWith(prefix))

const fill = async (layer: 'account' | 'device', owner: string) => {
  const stored = await readStored(owner)
  if (ownerOf(layer) !== owner) return
  for (const { name, value, endsAtSignOut } of stored) {
    if (!layers[layer].has(name)) layers[layer].set(name, { value: frozenCopy(value), endsAtSignOut })
  }
}

/** Loads the stored values of an account. */
export const enterAccount = async (userId: string) => {
  if (accountId === userId) return
  accountId = userId
  layers.account.clear()
  await fill('account', userId)
}

/** Deletes the values with `endsAtSignOut`. Other stored values are loaded again when their owner signs in. */
export const leaveAccount = () => {
  for (const [layer, values] of Object.entries(layers)) {
    for (const [name, { endsAtSignOut }] of values) if (endsAtSignOut) remove(layer as Layer, name)
  }
  accountId = undefined
  layers.account.clear()
}

/**
 * Loads the stored values. Must be done before any key is read. Resolves after 3 seconds at the latest, because in some
 * browsers the storage does not answer.
 */
export const loadSession = () => {
  const { userId } = storedSignIn() ?? {}
  const loaded = Promise.all([fill('device', 'device'), userId && enterAccount(userId)])
  return Promise.race([loaded, new Promise(resolve => setTimeout(resolve, 3000))]).then(() => {})
}
