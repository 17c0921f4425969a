import { AsyncResource } from 'node:async_hooks'
import { randomId } from '@/both/ids'
import { now } from '../time/clock'
import { cancel, forAsker, onDue, schedule } from './dueWork'
import { inSlices } from './inSlices'
import type { DueWork } from '../store/serverTables'
import { db, transaction } from '../store/store'

interface Noted<Shared, Item> {
  key: string
  /** Tells it from what is noted later under the same key. */
  noteId: string
  shared: Shared
  items: readonly Item[]
}

const MINUTE = 60_000

/**
 * For what is done to many people. It is noted before it begins, and goes on after a restart, even when the page that
 * has asked for it is gone. `workFor` gives what is to be done for each, or nothing when there is nothing left to give;
 * whoever has it already must be passed over, since it may begin anew.
 */
export function forMany<Shared, Item>(
  kind: string,
  workFor: (shared: Shared) => ((item: Item) => void) | undefined,
) {
  type Note = Noted<Shared, Item>
  const running = new Map<string, Promise<void>>()
  const notedFor = (key: string) => db.DueWork.findOne(`${kind} ${key}`) as DueWork<Note> | undefined
  const plan = (noted: Note, minutes = 0) =>
    schedule({ kind, key: noted.key, at: new Date(now().getTime() + minutes * MINUTE), payload: noted })

  /** Gives those with whom it has failed: nobody else has to do without. */
  async function doAll({ shared, items }: Note) {
    const failed: Item[] = []
    const work = workFor(shared)
    await inSlices(work ? items : [], item => {
      try {
        transaction(() => work!(item))
      } catch (error) {
        console.error(`"${kind}" has failed for one of ${items.length}, and will be tried again:`, error)
        failed.push(item)
      }
    })
    return failed
  }

  async function doNoted(noted: Note) {
    const failed = await doAll(noted)
    const { key, noteId } = noted
    transaction(() => {
      if (notedFor(key)?.payload.noteId !== noteId) return
      cancel(kind, key)
      if (failed.length) plan({ ...noted, items: failed }, 60)
    })
    if (failed.length) throw new Error(`"${kind}" has failed for ${failed.length}`)
  }

  async function run(key: string) {
    // Whoever waits for the end may be somebody else than those who have asked for it.
    for (let due = notedFor(key); due; due = notedFor(key)) {
      const { payload } = due
      await forAsker(due, () => doNoted(payload))
    }
  }

  /** Known to come from wherever it was asked for, as long as the server runs. */
  const asked = new Map<string, typeof run>()

  /** Settles once all that was noted under the key is done. */
  const finish = (key: string) => {
    const begin = asked.get(key) ?? run
    asked.delete(key)
    const current = running.get(key) ?? begin(key).finally(() => running.delete(key))
    running.set(key, current)
    return current
  }

  onDue<Note>(kind, noted => {
    plan(noted, 1)
    // Not within this transaction: what it commits would come from nobody's page.
    setImmediate(() => finish(noted.key).catch(error => console.error(error)))
  })

  /** Belongs into the transaction from which it follows, and begins by itself. Replaces what has the same key. */
  const note = (key: string, shared: Shared, items: readonly Item[]) => {
    asked.set(key, AsyncResource.bind(run))
    plan({ key, noteId: randomId(), shared, items })
  }

  return {
    note,
    finish,
    /** Notes it and waits for its end. */
    async start(key: string, shared: Shared, items: readonly Item[]) {
      transaction(() => note(key, shared, items))
      await finish(key)
    },
  }
}
