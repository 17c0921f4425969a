import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setNow } from './clock'
import { atLocal, cancel, onDue, runDueWork, schedule, startDueWork } from './dueWork'
import { closeStore, db, openStore, transaction } from './store/store'

let folder: string
let done: string[]

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'due-'))
  openStore(folder)
  done = []
  setNow(at(0))
  onDue<string>('note', name => void done.push(name))
})
afterEach(() => {
  closeStore()
  rmSync(folder, { recursive: true })
  setNow(null)
})

const at = (hours: number) => new Date(Date.UTC(2030, 0, 1, hours))
const plan = (payload: string, hours: number, key?: string) =>
  transaction(() => schedule({ kind: 'note', at: at(hours), key, payload }))

test('work is done once, in the order of its time, also after a stop', () => {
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
  openStore(folder)
  setNow(at(10))
  const stop = startDueWork()
  runDueWork()
  expect(done).toEqual(['first', 'second', 'third'])
  setNow(at(60))
  expect(done).toEqual(['first', 'second', 'third', 'later'])
  stop()
})

test('work that comes back plans its next time itself', () => {
  onDue<number>('renewal', (left, time) => {
    done.push(time.toISOString().slice(0, 10))
    const next = new Date(time.getTime() + 24 * 3600_000)
    if (left) schedule({ kind: 'renewal', key: 'pack', at: next, payload: left - 1 })
  })
  transaction(() => schedule({ kind: 'renewal', key: 'pack', at: at(1), payload: 2 }))
  setNow(at(200))
  runDueWork()
  expect(done).toEqual(['2030-01-01', '2030-01-02', '2030-01-03'])
})

test('work that fails leaves nothing behind, holds up nobody, and is tried again', () => {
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

test.each([
  ['2025-01-15', 0, 'Europe/Madrid', '2025-01-14T23:00Z'],
  ['2025-07-15', 9, 'America/New_York', '2025-07-15T13:00Z'],
  ['2025-07-15', 0, 'Asia/Kolkata', '2025-07-14T18:30Z'],
  ['2025-03-30', 1, 'Europe/Madrid', '2025-03-30T00:00Z'],
  ['2025-03-30', 3, 'Europe/Madrid', '2025-03-30T01:00Z'],
  ['2025-10-26', 2, 'Europe/Madrid', '2025-10-26T00:00Z'],
  ['2025-10-26', 3, 'Europe/Madrid', '2025-10-26T02:00Z'],
  // The clocks jump from midnight to one o'clock.
  ['2025-09-07', 0, 'America/Santiago', '2025-09-07T04:00Z'],
  ['2025-09-06', 0, 'America/Santiago', '2025-09-06T04:00Z'],
  ['2025-09-08', 0, 'America/Santiago', '2025-09-08T03:00Z'],
])('%s at %i in %s', (day, hour, zone, expected) => {
  expect(atLocal(day, hour, zone)).toEqual(new Date(expected))
})
