import { AsyncResource } from 'node:async_hooks'
import { randomId } from '@/both/ids'
import { now } from '../time/clock'
import { cancel, runAsRequester, onDue, schedule } from './dueWork'
import { inSlices } from './inSlices'
import type { DueWork } from '../store/serverTables'
import { db, transaction } from '../store/store'

interface StoredList<Shared, Item> {
  key: string
  /** A random id. It distinguishes these items from items that are stored later with the same `key`. */
  noteId: string
  shared: Shared
  items: readonly Item[]
}

const MINUTE = 60_000

/**
 * Registers work that is done for many people, such as sending a message to 500 clients. The list of items is stored as
 * due work before the first item is done, so the work continues after a restart. Items that fail are retried after an
 * hour.
 *
 * `workFor` gets the shared data and returns the function that is called for each item, or undefined if there is
 * nothing left to do. The returned function must skip items that are already done, because a restart begins the list
 * again.
 *
 *     const tagging = defineBulkWork<string, string>('tagClients', tag => clientId => addTag(clientId, tag))
 *     await tagging.run(callId, 'vip', clientIds)
 */
export function defineBulkWork<Shared, Item>(
  kind: string,
  workFor: (shared: Shared) => ((item: Item) => void) | undefined,
) {
  type List = StoredList<Shared, Item>
  const running = new Map<string, Promise<void>>()
  const findStored = (key: string) => db.DueWork.findOne(`${kind} ${key}`) as DueWork<List> | undefined
  const scheduleList = (list: List, minutes = 0) =>
    schedule({ kind, key: list.key, at: new Date(now().getTime() + minutes * MINUTE), payload: list })

  /** Runs the work for every item, and returns the items that failed. One failure does not stop the others. */
  async function doAll({ shared, items }: List) {
    const failed: Item[] = []
    const work = workFor(shared)
    await inSlices(work ? items : [], item => {
      try {
        transaction(() => work!(item))
      } catch (error) {
        console.error(`"${kind}" failed for one of ${items.length} items and will be retried:`, error)
        failed.push(item)
      }
    })
    return failed
  }

  async function doStored(list: List) {
    const failed = await doAll(list)
    const { key, noteId } = list
    transaction(() => {
      if (findStored(key)?.payload.noteId !== noteId) return
      cancel(kind, key)
      if (failed.length) scheduleList({ ...list, items: failed }, 60)
    })
    if (failed.length) throw new Error(`"${kind}" failed for ${failed.length} items`)
  }

  async function runStored(key: string) {
    // Another user may have called `waitUntilDone`. The work still runs as the user who requested it.
    for (let due = findStored(key); due; due = findStored(key)) {
      const { payload } = due
      await runAsRequester(due, () => doStored(payload))
    }
  }

  /**
   * The function `runStored` for each key, bound to the async context of the request that has stored the work. In this
   * way, the changes are linked to the page that requested them.
   */
  const boundRuns = new Map<string, typeof runStored>()

  /** Waits until the work stored under the key is done. Rejects if an item failed. */
  const waitUntilDone = (key: string) => {
    const start = boundRuns.get(key) ?? runStored
    boundRuns.delete(key)
    const current = running.get(key) ?? start(key).finally(() => running.delete(key))
    running.set(key, current)
    return current
  }

  onDue<List>(kind, list => {
    // Schedules `list` again in a minute, in case the server stops before the work is done.
    scheduleList(list, 1)
    // Starts the work after this transaction. Changes inside the transaction would not be linked to the page that
    // requested the work.
    setImmediate(() => waitUntilDone(list.key).catch(error => console.error(error)))
  })

  /**
   * Stores the work as due work, which starts within a second. Call it inside a transaction. Replaces work with the
   * same key.
   */
  const enqueue = (key: string, shared: Shared, items: readonly Item[]) => {
    boundRuns.set(key, AsyncResource.bind(runStored))
    scheduleList({ key, noteId: randomId(), shared, items })
  }

  return {
    enqueue,
    waitUntilDone,
    /** Stores the work and waits until it is done. */
    async run(key: string, shared: Shared, items: readonly Item[]) {
      transaction(() => enqueue(key, shared, items))
      await waitUntilDone(key)
    },
  }
}
