/**
 * Prevents two windows of the same browser from editing the same draft. Before a window opens a draft, it claims the
 * draft's name: it requests a browser lock (`navigator.locks`) with this name. The browser releases the lock when the
 * window closes. Without `navigator.locks`, other windows do not see the claims. Used by `drafts.ts`.
 */

/** Returns the browser's lock manager. Undefined on pages without HTTPS. */
const locks = () => (navigator as Partial<Navigator>).locks
/** The names of the drafts that are open in this window. */
const own = new Set<string>()

/**
 * Resolves when the browser has released the locks of all drafts that this window has closed. Until then, the browser
 * still reports these locks.
 */
let releasing: Promise<unknown> = Promise.resolve()

/** Returns the names of the drafts that are open in any window. */
export const claimedNames = async () => {
  await releasing
  const { held = [] } = (await locks()?.query()) ?? {}
  return new Set([...own, ...held.map(({ name }) => name)])
}

/** Resolves with a function that releases the lock, or with undefined if another window has this lock. */
const lock = (name: string) =>
  new Promise<(() => Promise<unknown>) | undefined>(resolve => {
    const resolveWithoutLock = () => resolve(async () => {})
    const manager = locks()
    if (!manager) return resolveWithoutLock()
    const claimed = manager.request(name, { ifAvailable: true }, lock => {
      if (!lock) return resolve(undefined)
      return new Promise<void>(release =>
        resolve(() => {
          release()
          return claimed
        }),
      )
    })
    // Browsers that block site data reject every request for a lock. The window then works without locks.
    claimed.catch(resolveWithoutLock)
  })

const createRelease = (name: string, locked: ReturnType<typeof lock>) => () => {
  own.delete(name)
  releasing = Promise.all([releasing, locked.then(end => end?.())])
}

/**
 * Claims the name of a draft, so that other windows do not open this draft. Resolves with a function that ends the
 * claim, or with undefined if the name is already claimed.
 */
export const claim = async (name: string) => {
  await releasing
  if (own.has(name)) return undefined
  own.add(name)
  const locked = lock(name)
  const end = createRelease(name, locked)
  if (await locked) return end
  own.delete(name)
  return undefined
}

/**
 * Like `claim`, for a name that was just generated. No other window can have claimed this name, so the function does
 * not wait.
 */
export const claimNew = (name: string) => {
  own.add(name)
  return createRelease(name, lock(name))
}
