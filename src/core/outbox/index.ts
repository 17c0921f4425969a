import type { SentMeta } from '@/both/contract/core'
import { watch } from 'vue'
import { frozenCopy } from '@/both/frozen'
import { randomFileId, randomId } from '@/both/ids'
import { accounts, connection } from '../connection'
import { sessionKey } from '../session'
import { readAll, type Entry } from './entries'
import type { Kept } from './kept'
import { openSender } from './sender'
import { openShelf } from './shelf'
import { takeTurns } from './turns'
import type { Call, Waiting, WaitingFile } from './waiting'

export { keptFile, type KeptFile } from './bringBack'
export { ANSWER, waitingAt, type Waiting } from './waiting'

/** The outbox of one account in this window, until it signs out. */
const openOutbox = (userId: string) => {
  const shelf = openShelf(userId, place => sender.empty(place))
  const sender = openSender(shelf)
  let isClosed = false
  let leaveTurns = () => {}
  const begin = async () => {
    await shelf.fill(() => !isClosed)
    if (!isClosed) leaveTurns = takeTurns(`outbox ${userId}`, sender.begin, sender.stop)
  }
  begin().catch(console.error)
  return {
    add: shelf.add,
    close() {
      isClosed = true
      leaveTurns()
      shelf.close()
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

/** A file with the id that it will have on the server, so that a call can name it before it is there. */
export const fileToSend = (
  collection: FileToSend['collection'],
  content: Blob,
  meta: SentMeta,
  name = content instanceof File ? content.name : 'file',
): FileToSend => ({ id: randomFileId(), collection, content, meta, name })

interface Sending {
  /** Where it will stand. What goes to one place arrives there in its order. */
  place: string
  /** Names it where its place is not at hand. */
  title?: string
  /** The name of the person or the group that it is for. */
  to?: string
  /** Tells it from others that wait there. */
  summary?: string
  /** The id of the entry that it belongs to: it leaves after that, and is taken back with it. */
  follows?: string
  /** What has to be there first: its answer stands in `call` where that says `ANSWER`. */
  before?: Call
  call: Call
  /** They arrive before the call does. */
  files?: readonly FileToSend[]
  /** Names of the account's session keys that hold the same until it has arrived. */
  holds?: readonly string[]
  /** Where it goes back to when it is taken back: the session key of a form, and its values without their files. */
  returnsTo?: Waiting['returnsTo']
  /** The one of these keys that counts the person's changes: they stay if there were more of them meanwhile. */
  countedBy?: string
}

let lastTime = 0

/**
 * Leaves by itself and once, as soon as there is a line: also when the page is closed meanwhile. `outcome` settles
 * when the server has it.
 */
export const send = ({ files = [], holds = [], countedBy, ...sending }: Sending) => {
  if (!outbox) throw new Error('Nobody is signed in')
  lastTime = Math.max(Date.now(), lastTime + 1)
  const named = files.map(({ content: _, ...file }) => file)
  const edits = countedBy ? { countedBy, count: sessionKey(countedBy, { keep: 'account' }).value } : undefined
  const sentAt = new Date(lastTime)
  const kept: Kept = frozenCopy({ ...sending, id: randomId(), files: named, sentAt, holds, edits })
  return outbox.add(kept, readAll(files.map(({ content }) => content)))
}

const PATIENCE = 6000

/**
 * Whether the server has it by now; false as soon as that has to wait for a line. What it refuses is taken back, for
 * whoever still has everything in a form.
 */
export const hasArrived = async (entry: Entry) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  let stop = () => {}
  const tooLong = new Promise<false>(resolve => {
    timer = setTimeout(resolve, PATIENCE, false)
    const isOffline = () => connection.state.value === 'offline'
    stop = watch(isOffline, offline => offline && resolve(false), { immediate: true })
  })
  try {
    return await Promise.race([entry.outcome.then(() => true), tooLong])
  } catch (error) {
    entry.takeBack()
    throw error
  } finally {
    clearTimeout(timer)
    stop()
  }
}
