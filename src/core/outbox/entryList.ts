/**
 * The list of entries in one account's outbox. Every change is stored on the device, and sent to the other windows of
 * the browser, so that all of them show the same entries.
 */
import { Refused } from '../connection'
import { sessionKey } from '../session'
import { openChannel } from '../session/channels'
import { retryNow } from './sendEntry'
import { returnToForm } from './returnToForm'
import { entryOf, type EntryActions, type Entry } from './entries'
import {
  eraseEntry,
  storeEntry,
  storeContent,
  readEntries,
  type FileContent,
  type StoredEntry,
} from './storedEntries'
import { hasWaiting, waiting } from './waiting'

/**
 * The messages that the browser's windows with the same account send each other. Do not rename the fields, because
 * another window may run an older version of the application.
 */
type WindowMessage =
  | { put: StoredEntry; contents?: readonly FileContent[] }
  | { gone: StoredEntry; hasArrived: boolean }
  | { id: string; progress: number }
  | { nudge: true }

const entries = waiting as Entry[]
const find = (id: string) => entries.find(entry => entry.id === id)

/**
 * Clears the stored values that are named in `holds`, because the server has their data now. Keeps them if the user has
 * changed the data after `send`.
 */
const clearSessionKeys = ({ holds, edits }: StoredEntry) => {
  const keyNamed = (name: string) => sessionKey(name, { keep: 'account' })
  if (edits && keyNamed(edits.countedBy).value !== edits.count) return
  for (const name of holds) keyNamed(name).clear()
}

export type EntryList = ReturnType<typeof openEntryList>

/** `onChange` is called when an entry is added or changed, with the `place` of the entry. */
export const openEntryList = (userId: string, onChange: (place: string) => unknown) => {
  const channel = openChannel(`outbox ${userId}`)
  const tellWindows = (message: WindowMessage) => channel?.postMessage(message)
  /**
   * The ids of removed entries. If the storage or a late message from another window still contains such an entry, it
   * is not added again.
   */
  const removedIds = new Set<string>()

  const insert = (entry: Entry) => {
    const after = entries.findIndex(({ sentAt }) => sentAt > entry.sentAt)
    entries.splice(after < 0 ? entries.length : after, 0, entry)
    hasWaiting.set(true)
    return entry
  }
  const put = (stored: StoredEntry, contents?: readonly Promise<FileContent>[]) => {
    if (removedIds.has(stored.id)) return undefined
    const { refused } = stored
    const entry = find(stored.id) ?? insert(entryOf(stored, actions, contents))
    entry.stored = stored
    entry.refusal = refused && new Refused(refused.code, refused.reason)
    onChange(stored.place)
    return entry
  }
  const change = (stored: StoredEntry) => {
    storeEntry(userId, stored)
    put(stored)
    tellWindows({ put: stored })
  }

  const remove = (stored: StoredEntry, hasArrived: boolean) => {
    removedIds.add(stored.id)
    const entry = find(stored.id)
    if (hasArrived) clearSessionKeys(stored)
    if (!entry) return
    entries.splice(entries.indexOf(entry), 1)
    if (!entries.length) hasWaiting.clear()
    if (hasArrived) entry.settle.arrived()
    else entry.settle.failed(new DOMException('Taken back', 'AbortError'))
    entry.attempt.abort()
  }
  const finish = ({ stored }: Entry, hasArrived: boolean) => {
    eraseEntry(userId, stored)
    remove(stored, hasArrived)
    tellWindows({ gone: stored, hasArrived })
  }

  const actions: EntryActions = {
    tryNow({ stored: { refused, ...stored } }) {
      if (refused) change(stored)
      retryNow()
      tellWindows({ nudge: true })
    },
    takeBack(entry) {
      returnToForm(entry).catch(console.error)
      const followers = entries.filter(({ follows }) => follows === entry.id)
      for (const each of [entry, ...followers]) finish(each, false)
    },
    progressed(entry, progress) {
      entry.progress = progress
      tellWindows({ id: entry.id, progress })
    },
  }

  channel?.addEventListener('message', ({ data }: MessageEvent<WindowMessage>) => {
    if ('put' in data)
      put(
        data.put,
        data.contents?.map(async content => content),
      )
    else if ('gone' in data) remove(data.gone, data.hasArrived)
    else if ('nudge' in data) retryNow()
    else Object.assign(find(data.id) ?? {}, data)
  })

  return {
    entries: entries as readonly Entry[],
    /** Adds the stored entries that were not sent before the page was closed. */
    async fill(isStillOpen: () => boolean) {
      const left = await readEntries(userId)
      if (isStillOpen()) for (const stored of left) put(stored)
    },
    add(stored: StoredEntry, contents: readonly Promise<FileContent>[]) {
      const entry = put(stored, contents)!
      void Promise.all(contents).then(
        read => {
          if (removedIds.has(stored.id)) return
          read.forEach((content, at) => storeContent(stored.files[at]!, content))
          storeEntry(userId, stored)
          tellWindows({ put: stored, contents: read })
        },
        // Ignores the error, because the attempt to send the entry fails with the same error.
        () => {},
      )
      return entry
    },
    arrived: (entry: Entry) => finish(entry, true),
    refused(entry: Entry, refusal: Refused) {
      const { code, reason } = refusal
      change({ ...entry.stored, refused: { code, reason } })
      entry.settle.failed(refusal)
    },
    /** Removes the entries from the page. They stay on the device, and appear again when their owner signs in. */
    close() {
      channel?.close()
      entries.splice(0)
    },
  }
}
