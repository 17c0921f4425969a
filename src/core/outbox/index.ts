/**
 * The outbox sends data that must not be lost without a connection, such as messages, photos and finished workouts.
 * `send` stores an entry with its files on the device. The entry is sent as soon as there is a connection, even if the
 * page was closed and opened again in between. The server runs the call of an entry only once.
 *
 * Each entry has a `place`, which says where its result will appear, for example in the chat with a client. Entries
 * with the same place are sent in order. `waitingAt(place)` returns the entries that are not sent yet, so that the chat
 * can show them. An entry that the server refuses stays until the user tries again or cancels it. One window of the
 * browser sends the entries of all windows (`turns.ts`).
 */
import type { SentMeta } from '@/both/contract/core'
import { watch } from 'vue'
import { frozenCopy } from '@/both/frozen'
import { randomFileId, randomId } from '@/both/ids'
import { accounts, connection } from '../connection'
import { sessionKey } from '../session'
import { readFiles, type Entry } from './entries'
import type { StoredEntry } from './storedEntries'
import { createSender } from './sender'
import { openEntryList } from './entryList'
import { takeTurns } from './turns'
import type { Waiting, WaitingFile } from './waiting'

export { toDeviceFile, type DeviceFile } from './returnToForm'
export { ANSWER, waitingAt, type Waiting } from './waiting'

/** The outbox of one account in this window. Closed when the user signs out. */
const openOutbox = (userId: string) => {
  const entryList = openEntryList(userId, place => sender.empty(place))
  const sender = createSender(entryList)
  let isClosed = false
  let endTurns = () => {}
  const begin = async () => {
    await entryList.fill(() => !isClosed)
    if (!isClosed) endTurns = takeTurns(`outbox ${userId}`, sender.begin, sender.stop)
  }
  begin().catch(console.error)
  return {
    add: entryList.add,
    close() {
      isClosed = true
      endTurns()
      entryList.close()
    },
  }
}

let outbox: ReturnType<typeof openOutbox> | undefined
watch(
  accounts.userId,
  userId => {
    outbox?.close()
    outbox = userId ? openOutbox(userId) : undefined
  },
  { immediate: true, flush: 'sync' },
)

export interface FileToSend extends WaitingFile {
  readonly content: Blob
}

/** Adds the id that the file will have on the server, so that a call can already contain the id. */
export const fileToSend = (
  collection: FileToSend['collection'],
  content: Blob,
  meta: SentMeta,
  name = content instanceof File ? content.name : 'file',
): FileToSend => ({ id: randomFileId(), collection, content, meta, name })

interface Sending extends Pick<
  Waiting,
  'place' | 'title' | 'to' | 'summary' | 'follows' | 'before' | 'call' | 'returnsTo'
> {
  /** The files to upload before the call. */
  files?: readonly FileToSend[]
  holds?: Waiting['holds']
  /**
   * The name of a stored value (`sessionKey`) that counts the user's changes. If the user has changed the data after
   * `send`, the values in `holds` are not cleared.
   */
  countedBy?: string
}

/** Each entry gets a later time than the previous entry, because entries are sorted by `sentAt`. */
let lastTime = 0

/**
 * Stores an entry and sends it as soon as there is a connection. The returned entry's `outcome` resolves once the
 * server has the entry. Throws if no user is signed in.
 */
export const send = ({ files = [], holds = [], countedBy, ...sending }: Sending) => {
  if (!outbox) throw new Error('No user is signed in')
  lastTime = Math.max(Date.now(), lastTime + 1)
  const fileDetails = files.map(({ content: _, ...file }) => file)
  const edits = countedBy ? { countedBy, count: sessionKey(countedBy, { keep: 'account' }).value } : undefined
  const sentAt = new Date(lastTime)
  const stored: StoredEntry = frozenCopy({
    ...sending,
    id: randomId(),
    files: fileDetails,
    sentAt,
    holds,
    edits,
  })
  return outbox.add(stored, readFiles(files.map(({ content }) => content)))
}

/** The longest time that `hasArrived` waits, in ms. */
const PATIENCE = 6000

/**
 * Waits until the server has the entry, for forms that stay open until the data is saved. Resolves with false if there
 * is no connection, or no answer within 6 seconds. If the server refuses the entry, removes the entry from the outbox
 * and throws the error.
 */
export const hasArrived = async (entry: Entry) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  let stop = () => {}
  const timeout = new Promise<false>(resolve => {
    timer = setTimeout(resolve, PATIENCE, false)
    const isOffline = () => connection.state.value === 'offline'
    stop = watch(isOffline, offline => offline && resolve(false), { immediate: true })
  })
  try {
    return await Promise.race([entry.outcome.then(() => true), timeout])
  } catch (error) {
    entry.takeBack()
    throw error
  } finally {
    clearTimeout(timer)
    stop()
  }
}
