/**
 * Lets only one window of the browser send the outbox, so that nothing is uploaded twice: the window that became
 * visible last, because phones pause the other windows. Calls `begin` when this window may send, and `stop` when
 * another window takes over. The sending window holds a browser lock with the given name. Returns a function that
 * releases the lock for good.
 */
export const takeTurns = (name: string, begin: () => void, stop: () => void) => {
  const { locks } = navigator as Partial<Navigator>
  if (!locks) {
    // Browsers have locks only on HTTPS pages. Without them, all windows send, and the server ignores repeated calls.
    begin()
    return stop
  }
  let queued = new AbortController()
  let release: (() => void) | undefined
  let isClaiming = false
  let hasLeft = false

  /** Sends without a lock. Only used in browsers that forbid site data, because these browsers refuse locks. */
  const sendAtOnce = () => {
    if (release || hasLeft) return
    release = () => {}
    begin()
  }
  const requestLock = async (options: LockOptions) => {
    let hadLock = false
    const hold = () =>
      new Promise<void>(resolve => {
        if (hasLeft) return resolve()
        hadLock = true
        isClaiming = false
        release = resolve
        begin()
      })
    try {
      await locks.request(name, options, hold)
    } catch (error) {
      if ((error as Error).name === 'SecurityError') return sendAtOnce()
      // This window has stopped waiting for the lock, or has given it up.
      if (!hadLock || hasLeft) return
      // Another window has taken over the lock.
      release = undefined
      stop()
      queue()
    }
  }
  const queue = () => {
    queued = new AbortController()
    void requestLock({ signal: queued.signal })
  }
  const claim = () => {
    if (release || isClaiming || document.visibilityState !== 'visible') return
    isClaiming = true
    queued.abort()
    void requestLock({ steal: true })
  }

  document.addEventListener('visibilitychange', claim)
  if (document.visibilityState === 'visible') claim()
  else queue()
  return () => {
    hasLeft = true
    document.removeEventListener('visibilitychange', claim)
    queued.abort()
    if (release) stop()
    release?.()
  }
}
