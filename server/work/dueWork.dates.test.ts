import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setNow } from '../time/clock'
import { cancel, onDue, repeatWork, runDueWork, schedule, startDueWork } from './dueWork'
import { closeStore, db, openStore, transaction } from '../store/store'

let folder: string
let done: string[]

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'due-'))
  openStore(folder, () => {})
  done = []
  setNow(at(0))
  onDue<string>('note', name => void done.push(name))
})
afterEach(() => {
  closeStore()
  rmSync(folder, { recursive: true })
  setNow(null)
})

const at = (hours: number) => new Date(Date.UTC(2030, 0, 1) + hours * 3_600_000)
const plan = (payload: string, hours: number, key?: string) =>
  transaction(() => schedule({ kind: 'note', at: at(hours), key, payload }))

test('due work is done once, in the order of its times, also after a restart', () => {
  plan('second', 5)
  plan('first', 3)
  plan('replaced', 1, 'same')
  plan('third', 6, 'same')
  plan('cancelled', 2, 'other')
  plan('later', 50)
  transaction(() => cancel('note', 'other'))
  runDueWork()
  expect(done).toEqual([])

  closeStore()
  openStore(folder, () => {})
  setNow(at(10))
  const stop = startDueWork()
  runDueWork()
  expect(done).toEqual(['first', 'second', 'third'])
  setNow(at(60))
  expect(done).toEqual(['first', 'second', 'third', 'later'])
  stop()
})

test('a handler can schedule the next time of its work', () => {
  onDue<number>('renewal', (left, time) => {
    done.push(time.toISOString().slice(0, 10))
    const next = new Date(time.getTime() + 24 * 3600_000)
    if (left) schedule({ kind: 'renewal', key: 'voucher', at: next, payload: left - 1 })
  })
  transaction(() => schedule({ kind: 'renewal', key: 'voucher', at: at(1), payload: 2 }))
  setNow(at(200))
  runDueWork()
  expect(done).toEqual(['2030-01-01', '2030-01-02', '2030-01-03'])
})

test('failed work changes nothing, does not delay other work, and is retried', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  let isBroken = true
  onDue('archive', () => {
    db.EmailRegister.insert({ _id: 'archived' })
    if (isBroken) throw new Error('Broken')
  })
  transaction(() => schedule({ kind: 'archive', at: at(1) }))
  plan('after it', 2)
  setNow(at(3))
  runDueWork()
  expect(done).toEqual(['after it'])
  expect(db.EmailRegister.count()).toBe(0)
  expect(log).toHaveBeenCalledOnce()

  isBroken = false
  setNow(at(4))
  runDueWork()
  expect(db.EmailRegister.count()).toBe(1)
  log.mockRestore()
})

test('repeated work goes on when a clock that was ahead is set right, also after a restart', () => {
  const nextHour = (after: Date) => new Date(after.getTime() + 3600_000)
  repeatWork('reminders', nextHour, () => void done.push('reminders'))
  const doneIn = (hours: number) => {
    done = []
    setNow(at(hours))
    return done.length
  }
  let stop = startDueWork()
  expect(doneIn(500)).toBe(1)
  doneIn(5)
  expect(doneIn(6.1)).toBe(1)

  doneIn(500)
  stop()
  setNow(at(7))
  stop = startDueWork()
  expect(doneIn(8.1)).toBe(1)
  stop()
})
