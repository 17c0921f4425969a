/** Where the address is not safe, browsers tell nothing of other windows. */
const locks = () => (navigator as Partial<Navigator>).locks

/** A claim that was given up a moment ago still shows. */
let ending: Promise<unknown> = Promise.resolve()

/** The names that some window has claimed. */
export const claimedNames = async () => {
  await ending
  const { held = [] } = (await locks()?.query()) ?? {}
  return new Set(held.map(({ name }) => name))
}

/** Claims a name for this window until the function that it gives is called, or the window is gone. */
export const claim = async (name: string) => {
  await ending
  return new Promise<(() => void) | undefined>((resolve, reject) => {
    const manager = locks()
    if (!manager) return resolve(() => {})
    const claimed = manager.request(name, { ifAvailable: true }, lock => {
      if (!lock) return resolve(undefined)
      return new Promise<void>(release =>
        resolve(() => {
          ending = Promise.all([ending, claimed])
          release()
        }),
      )
    })
    claimed.catch(reject)
  })
}
