/**
 * Of all windows one sends, or everything would be uploaded twice: the one that somebody has come to last, since
 * phones put the others to sleep. Gives a function that hands the turn on for good.
 */
export const takeTurns = (name: string, begin: () => void, stop: () => void) => {
  const { locks } = navigator as Partial<Navigator>
  if (!locks) {
    // Only with a safe address: else all send, and the server takes everything once.
    begin()
    return stop
  }
  let queued = new AbortController()
  let release: (() => void) | undefined
  let isClaiming = false
  let isOver = false

  /** A browser that forbids site data has no turns to give. */
  const sendAtOnce = () => {
    if (release || isOver) return
    release = () => {}
    begin()
  }
  const ask = async (options: LockOptions) => {
    let wasHeld = false
    const hold = () =>
      new Promise<void>(resolve => {
        if (isOver) return resolve()
        wasHeld = true
        isClaiming = false
        release = resolve
        begin()
      })
    try {
      await locks.request(name, options, hold)
    } catch (error) {
      if ((error as Error).name === 'SecurityError') return sendAtOnce()
      // Another window has taken it over, or this one no longer queues for it.
      if (!wasHeld || isOver) return
      release = undefined
      stop()
      queue()
    }
  }
  const queue = () => {
    queued = new AbortController()
    void ask({ signal: queued.signal })
  }
  const claim = () => {
    if (release || isClaiming || document.visibilityState !== 'visible') return
    isClaiming = true
    queued.abort()
    void ask({ steal: true })
  }

  document.addEventListener('visibilitychange', claim)
  if (document.visibilityState === 'visible') claim()
  else queue()
  return () => {
    isOver = true
    document.removeEventListener('visibilitychange', claim)
    queued.abort()
    if (release) stop()
    release?.()
  }
}
