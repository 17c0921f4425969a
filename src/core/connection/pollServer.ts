/** The shortest pause between two requests, in ms. */
const SHORTEST_PAUSE = 1000
/** In ms. A request without an answer is canceled after this time. */
const PATIENCE = 4000

const isServerUp = async (address: string) => {
  const attempt = new AbortController()
  const timeout = setTimeout(() => attempt.abort(), PATIENCE)
  try {
    return (await fetch(address, { method: 'HEAD', cache: 'no-store', signal: attempt.signal })).ok
  } catch {
    return false
  } finally {
    clearTimeout(timeout)
  }
}

/**
 * Sends a small request every 1 to 2 seconds, and calls `onBack` when the server answers again. Trying to open a
 * WebSocket instead would take longer: browsers delay new WebSockets after some failures, and an attempt that began
 * without a network can hang for a long time. Returns a function that stops the requests.
 */
export const pollServer = (address: string, onBack: () => void) => {
  let waiting: ReturnType<typeof setTimeout> | undefined
  let wasUp = false
  let isStopped = false
  let [lastRequest, lastAnswered] = [0, 0]
  const poll = async () => {
    scheduleNext()
    if (document.visibilityState === 'hidden') return
    const request = ++lastRequest
    const isUp = await isServerUp(address)
    // Answers can arrive in another order than the requests were sent.
    if (isStopped || request < lastAnswered) return
    lastAnswered = request
    const isBack = isUp && !wasUp
    wasUp = isUp
    if (isBack) onBack()
  }
  // Random, so that not all pages send their requests at the same time.
  const scheduleNext = () => (waiting = setTimeout(poll, SHORTEST_PAUSE * (1 + Math.random())))
  scheduleNext()
  return () => {
    isStopped = true
    clearTimeout(waiting)
  }
}
