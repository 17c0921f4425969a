const SHORTEST_PAUSE = 1000
const PATIENCE = 4000

/** Whether the server answers. */
const answers = async (address: string) => {
  const attempt = new AbortController()
  const giveUp = setTimeout(() => attempt.abort(), PATIENCE)
  try {
    return (await fetch(address, { method: 'HEAD', cache: 'no-store', signal: attempt.signal })).ok
  } catch {
    return false
  } finally {
    clearTimeout(giveUp)
  }
}

/**
 * Looks for a lost server with small questions, since browsers hold sockets back after some failures, and an attempt
 * that began without a line can hang for long. `found` is called once whenever the server answers again.
 */
export const lookFor = (address: string, found: () => void) => {
  let waiting: ReturnType<typeof setTimeout> | undefined
  let wasThere = false
  let isOver = false
  let [asked, heard] = [0, 0]
  const look = async () => {
    wait()
    if (document.visibilityState === 'hidden') return
    const turn = ++asked
    const isThere = await answers(address)
    // An older question can end after a newer one.
    if (isOver || turn < heard) return
    heard = turn
    const isBack = isThere && !wasThere
    wasThere = isThere
    if (isBack) found()
  }
  // Spread out, since a server that stops is lost to everybody at once.
  const wait = () => (waiting = setTimeout(look, SHORTEST_PAUSE * (1 + Math.random())))
  wait()
  return () => {
    isOver = true
    clearTimeout(waiting)
  }
}
