import type { Refused } from '../connection'
import { sendEntry } from './sendEntry'
import type { Entry } from './entries'
import type { EntryList } from './entryList'
import { followsWaiting } from './waiting'

/**
 * Sends the entries of the outbox after `begin`, until `stop` is called. Only one window of the browser sends at a time
 * (`turns.ts`). Entries with the same `place` are sent one after the other. All others are sent at the same time.
 */
export const createSender = (entryList: EntryList) => {
  /**
   * Set while this window sends the entries, and undefined while another window sends them. `busy` contains the `place`
   * of each entry that is being sent. `over` aborts when this window must stop sending.
   */
  let turn: { busy: Set<string>; over: AbortController } | undefined

  const send = async (entry: Entry, over: AbortSignal) => {
    const attempt = (entry.attempt = new AbortController())
    const end = () => attempt.abort()
    over.addEventListener('abort', end)
    try {
      await sendEntry(entry, attempt.signal)
      entryList.arrived(entry)
    } catch (error) {
      if (!attempt.signal.aborted) entryList.refused(entry, error as Refused)
    } finally {
      over.removeEventListener('abort', end)
    }
  }

  /**
   * Sends the entries with this `place`, one after the other. Skips entries that the server has refused. Also skips
   * entries that follow another entry (`follows`), until that entry was sent.
   */
  const empty = async (place: string) => {
    const { busy, over } = turn ?? {}
    if (!busy || !over || busy.has(place)) return
    busy.add(place)
    const canBeSent = (entry: Entry) => entry.place === place && !entry.refusal && !followsWaiting(entry)
    const next = () => entryList.entries.find(canBeSent)
    for (let entry; !over.signal.aborted && (entry = next());) await send(entry, over.signal)
    busy.delete(place)
  }

  return {
    empty,
    begin() {
      turn = { busy: new Set(), over: new AbortController() }
      for (const place of new Set(entryList.entries.map(entry => entry.place))) void empty(place)
    },
    stop() {
      turn?.over.abort()
      turn = undefined
    },
  }
}
