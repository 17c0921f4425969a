/** In ms. */
const SHORTEST_PAUSE = 1000
/** In ms. A request without an answer is canceled after this time. */
const PATIENCE = 4000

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
 * Sends a small request every 1 to 2 seconds, and calls `found` when the server answers again. Trying to open a
 * WebSocket instead would take longer: browsers delay new WebSockets after some failures, and an attempt that began
 * without a network can hang for a long time. Returns a function that stops the requests.
 */
export const pollServer = (address: string, found: () => void) => {
  let waiting: ReturnType<typeof setTimeout> | undefined
  let wasThere = false
  let isOver = false
  let [asked, heard] = [0, 0]
  const look = async () => {
    wait()
    if (document.visibilityState === 'hidden') return
    const turn = ++asked
    const isThere = await answers(address)
    // The answer to an older request can arrive after the answer to a newer one.
    if (isOver || turn < heard) return
    heard = turn
    const isBack = isThere && !wasThere
    wasThere = isThere
    if (isBack) found()
  }
  // Random, so that not all pages send their requests at the same time.
  const wait = () => (waiting = setTimeout(look, SHORTEST_PAUSE * (1 + Math.random())))
  wait()
  return () => {
    isOver = true
    clearTimeout(waiting)
  }
}
