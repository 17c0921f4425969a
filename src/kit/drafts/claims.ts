/** Where the address is not safe, browsers tell nothing of other windows. */
const locks = () => (navigator as Partial<Navigator>).locks
/** What this window has claimed itself. */
const own = new Set<string>()

/** A claim that was given up a moment ago still shows. */
let ending: Promise<unknown> = Promise.resolve()

/** The names that some window has claimed. */
export const claimedNames = async () => {
  await ending
  const { held = [] } = (await locks()?.query()) ?? {}
  return new Set([...own, ...held.map(({ name }) => name)])
}

/** Gives what ends the lock, and nothing where another window has it. */
const lock = (name: string) =>
  new Promise<(() => Promise<unknown>) | undefined>(resolve => {
    const goWithout = () => resolve(async () => {})
    const manager = locks()
    if (!manager) return goWithout()
    const claimed = manager.request(name, { ifAvailable: true }, lock => {
      if (!lock) return resolve(undefined)
      return new Promise<void>(release =>
        resolve(() => {
          release()
          return claimed
        }),
      )
    })
    // A browser that forbids site data forbids this as well.
    claimed.catch(goWithout)
  })

const endingOf = (name: string, locked: ReturnType<typeof lock>) => () => {
  own.delete(name)
  ending = Promise.all([ending, locked.then(end => end?.())])
}

/** Claims a name for this window until the function that it gives is called, or the window is gone. */
export const claim = async (name: string) => {
  await ending
  if (own.has(name)) return undefined
  own.add(name)
  const locked = lock(name)
  const end = endingOf(name, locked)
  if (await locked) return end
  own.delete(name)
  return undefined
}

/** The same for a name that nobody else can know yet. */
export const claimNew = (name: string) => {
  own.add(name)
  return endingOf(name, lock(name))
}
