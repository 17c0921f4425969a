/** Sends one entry of the outbox: its files, the call in `before`, and then the call itself. Used by `sender.ts`. */
import { shallowRef, watch } from 'vue'
import type { MethodArgs, MethodName } from '@/both/contract'
import { callWithId, connection, Offline, reconnect, Refused, upload } from '../connection'
import type { Entry } from './entries'
import { ANSWER } from './waiting'

/** The pause between two attempts, in ms. */
const SHORTEST_PAUSE = 1000
const LONGEST_PAUSE = 10 * 60_000

/** The server's error codes if the user is no longer signed in. The entry then waits until the user signs in again. */
const SIGNED_OUT = ['signedOut', 'notSignedIn']

const retries = shallowRef(0)
/** Tries to send all entries now, without waiting for the end of the pause between two attempts. */
export const retryNow = () => {
  retries.value++
  reconnect()
}

/** Waits for `time` ms, or until the user wants another attempt, or the connection is lost or back. */
const pause = (time: number, signal: AbortSignal) =>
  new Promise<void>(resolve => {
    const end = () => {
      clearTimeout(timer)
      stop()
      signal.removeEventListener('abort', end)
      resolve()
    }
    const timer = setTimeout(end, time)
    const stop = watch([retries, connection.state], end)
    signal.addEventListener('abort', end)
  })

const attemptToSend = async (entry: Entry, signal: AbortSignal) => {
  const { files, before, call, id, sentAt } = entry
  for (const [at, file] of files.entries()) {
    const content = await entry.contentOf(file)
    const meta = { createdAt: sentAt, ...file.meta }
    const progressed = (share: number) => entry.progressed((at + share) / files.length)
    await upload(file.collection, content, meta, { id: file.id, name: file.name, progressed, signal })
  }
  const makeCall = (ownId: string, name: MethodName, args: readonly unknown[]) => {
    signal.throwIfAborted()
    return callWithId(ownId, name, args as MethodArgs<MethodName>, { fromOutbox: true, signal })
  }
  if (!before) return makeCall(id, call.name, call.args)
  const answer = await makeCall(`${id}before`, before.name, before.args)
  const args = call.args.map((arg: unknown) => (arg === ANSWER ? answer : arg))
  return makeCall(id, call.name, args)
}

/**
 * Sends an entry. Retries until the server has accepted or refused the entry. Interrupted uploads continue where they
 * stopped.
 */
export const sendEntry = async (entry: Entry, signal: AbortSignal) => {
  for (let time = SHORTEST_PAUSE; !signal.aborted; time = Math.min(2 * time, LONGEST_PAUSE)) {
    while (connection.state.value !== 'online' && !signal.aborted) await pause(LONGEST_PAUSE, signal)
    signal.throwIfAborted()
    try {
      return await attemptToSend(entry, signal)
    } catch (error) {
      signal.throwIfAborted()
      if (error instanceof Refused && !SIGNED_OUT.includes(error.code)) throw error
      if (!(error instanceof Offline))
        console.error('An entry of the outbox could not be sent, and will be sent again', error)
    }
    await pause(time, signal)
  }
  return signal.throwIfAborted()
}
