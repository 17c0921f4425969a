import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import Database from 'libsql'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { compileSelector, type Selector } from '@/both/selector'
import { logLongWork, setLongWorkLog } from '../work/longWork'
import { inSlices } from '../work/inSlices'
import { Reader } from './liveQueries'
import { afterCommit, closeStore, db, openStore, transaction, type Change } from './store'

let folder: string
const open = (beforeCommit: Parameters<typeof openStore>[1] = () => {}) => openStore(folder, beforeCommit)
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'store-'))
  open()
})
afterEach(() => {
  closeStore()
  rmSync(folder, { recursive: true })
})

const restart = () => {
  closeStore()
  open()
}

test('documents are the same after a restart', () => {
  const at = new Date(2027, 1, 3, 12)
  transaction(() => {
    for (const name of ['b', 'a', 'c'])
      db.EmailRegister.insert({ _id: name, at, list: [1, undefined, NaN], none: undefined })
    db.EmailRegister.remove('a')
    db.EmailRegister.change('b', tag => {
      tag._id = 'another'
      tag.deep = { $date: 'a text' }
    })
  })
  const before = db.EmailRegister.find()
  expect(before.map(({ _id }) => _id)).toEqual(['b', 'c'])
  expect(Object.keys(before[0]!)).not.toContain('none')
  restart()
  expect(db.EmailRegister.find()).toEqual(before)
})

test('opens a database of an earlier version with all its documents', () => {
  closeStore()
  rmSync(join(folder, 'store.db'))
  const before = new Database(join(folder, 'store.db'))
  before.exec(`CREATE TABLE documents
    (collection TEXT NOT NULL, id TEXT NOT NULL, document TEXT NOT NULL, PRIMARY KEY (collection, id))`)
  const write = before.prepare('INSERT INTO documents VALUES (?, ?, ?)')
  for (const id of ['b', 'a', 'c'])
    write.run('Notes', id, `{"_id":"${id}","clientId":"${id === 'a' ? 1 : 2}"}`)
  before.close()
  open()
  transaction(() => {
    db.Notes.change('b', note => (note.text = 'changed'))
    db.Notes.insert({ _id: 'd', clientId: '2' })
  })
  restart()
  expect(db.Notes.find({ clientId: '2' })).toEqual([
    { _id: 'b', clientId: '2', text: 'changed' },
    { _id: 'c', clientId: '2' },
    { _id: 'd', clientId: '2' },
  ])
  expect(db.Notes.count()).toBe(4)
})

test('a query without the long fields returns the same documents after a restart', () => {
  const weeks = [{ weekNumber: 0, weekDays: [] }]
  const program = (_id: string) => ({ _id, name: _id, team: 'team', program: { weeks } }) as never
  transaction(() => ['a', 'b', 'c'].forEach(id => db.Programs.insert(program(id))))
  const list = () => db.Programs.find({ team: 'team' }, { sort: { name: -1 }, fields: { program: 0 } })
  const before = list()
  restart()
  const reader = new Reader(() => {})
  expect(reader.run(list)).toEqual(before)
  expect(db.Programs.findOne('b')).toEqual(program('b'))
  transaction(() => {
    db.Programs.change('b', draft => (draft.name = 'd'))
    db.Programs.change('a', draft => (draft.program!.weeks = []))
    db.Programs.remove('c')
  })
  expect(reader.isOutdated).toBe(true)
  const names = () => reader.run(list).map(({ name }) => name)
  expect(names()).toEqual(['d', 'a'])
  restart()
  expect(list().map(({ name }) => name)).toEqual(['d', 'a'])
  expect(db.Programs.find({ 'program.weeks': { $size: 1 } }, { fields: { name: 1 } })).toEqual([
    { _id: 'b', name: 'd' },
  ])
  reader.end()
})

test('work in slices lets other code run in between', async () => {
  const names = Array.from({ length: 12 }, (_, n) => `slow ${n}`)
  const seen: number[] = []
  const look = setInterval(() => seen.push(db.EmailRegister.count()), 1)
  await inSlices(names, _id => {
    db.EmailRegister.insert({ _id })
    const end = performance.now() + 5
    while (performance.now() < end);
  })
  clearInterval(look)
  expect(db.EmailRegister.count()).toBe(12)
  expect(seen.filter(count => count > 0 && count < 12)).not.toEqual([])
})

test('in test mode, long work is logged with its name, even after an await', async () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue()
  const keepBusy = (time: number) => {
    const end = performance.now() + time
    while (performance.now() < end);
  }
  const give = async () => {
    await new Promise(done => setTimeout(done))
    await inSlices([1, 250], keepBusy)
  }
  setLongWorkLog(true)
  await logLongWork('giveToMany', give)
  setLongWorkLog(false)
  await logLongWork('giveInPeace', give)
  expect(log.mock.calls).toEqual([[expect.stringContaining('"giveToMany"')]])
  log.mockRestore()
})

test('beforeCommit writes in the same transaction, and afterCommit listeners cannot write', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  closeStore()
  open(changes => {
    for (const { collection, after } of changes) {
      const { name } = (collection === 'EmailRegister' && after ? after : {}) as { name?: string }
      if (name === 'refused') throw new Error('no')
      if (name && name.length < 3) db.EmailRegister.insert({ _id: `after ${name}`, name: `${name}+` })
    }
  })
  const reported: Change[][] = []
  const stopListening = afterCommit(changes => {
    reported.push(changes)
    transaction(() => db.EmailRegister.insert({ _id: 'too late' }))
  })
  transaction(() => db.EmailRegister.insert({ _id: 'first', name: 'a' }))
  const all = ['first', 'after a', 'after a+']
  expect(reported.map(changes => changes.map(({ after }) => after!._id))).toEqual([all])
  expect(() => transaction(() => db.EmailRegister.insert({ name: 'refused' }))).toThrow('no')
  expect(db.EmailRegister.find().map(({ _id }) => _id)).toEqual(all)
  expect(log).toHaveBeenCalledOnce()
  stopListening()
  log.mockRestore()
})

test('a transaction that throws undoes all its writes, and a nested one only its own', () => {
  const changes: Change[] = []
  const stopListening = afterCommit(reported => changes.push(...reported))
  const fail = () => {
    throw new Error('no')
  }
  transaction(() => ['a', 'b', 'c'].forEach(_id => db.EmailRegister.insert({ _id })))
  changes.length = 0

  const spoil = () => {
    db.EmailRegister.remove('a')
    db.EmailRegister.change('b', tag => (tag.name = 'spoilt'))
    db.EmailRegister.insert({ _id: 'd' })
  }
  expect(() => transaction(() => (spoil(), fail()))).toThrow('no')
  expect(changes).toEqual([])
  expect(db.EmailRegister.find()).toEqual([{ _id: 'a' }, { _id: 'b' }, { _id: 'c' }])

  transaction(() => {
    db.EmailRegister.change('c', tag => (tag.name = 'kept'))
    expect(() => transaction(() => (spoil(), fail()))).toThrow('no')
  })
  stopListening()
  expect(changes).toEqual([
    { collection: 'EmailRegister', before: { _id: 'c' }, after: { _id: 'c', name: 'kept' } },
  ])
  restart()
  expect(db.EmailRegister.find()).toEqual([{ _id: 'a' }, { _id: 'b' }, { _id: 'c', name: 'kept' }])
})

test('throws when a method writes outside of a transaction or waits inside one', () => {
  expect(() => db.EmailRegister.insert({})).toThrow('inside transaction')
  expect(() => transaction(async () => db.EmailRegister.insert({ _id: 'a' }))).toThrow('waiting')
  expect(db.EmailRegister.count()).toBe(0)
  transaction(() => db.EmailRegister.insert({ _id: 'a', list: [{ n: 1 }] }))
  expect(() => transaction(() => db.EmailRegister.insert({ _id: 'a' }))).toThrow('already')
  expect(() => (db.EmailRegister.findOne('a')!.list[0].n = 2)).toThrow(TypeError)
})

describe('after random writes, some of which are undone', () => {
  let state = 11
  const random = (below: number) => (state = (state * 48271) % 2147483647) % below
  const some = (name: string) => `${name}${random(4)}`
  const write = (count: number) => {
    const _id = `client${random(count)}`
    const collaboratorId = random(3) ? [some('member'), some('member')] : undefined
    const fields = {
      userId: random(4) ? some('user') : undefined,
      subscriptionData: { professionalId: some('team'), collaboratorId },
    }
    if (!db.Clients.findOne(_id)) db.Clients.insert({ _id, personalData: { name: '' }, ...fields })
    else if (random(2)) db.Clients.remove(_id)
    else db.Clients.change(_id, client => Object.assign(client, fields))
  }
  /** Writes a few of `count` clients in nested transactions, some of which fail on purpose. */
  const attempt = (count: number, depth = 0) => {
    try {
      transaction(() => {
        for (let step = random(5); step >= 0; step--) {
          if (depth < 2 && !random(3)) attempt(count, depth + 1)
          else write(count)
        }
        if (!random(3)) throw new Error('taken back')
      })
    } catch {
      // Ignores the error that is thrown above on purpose.
    }
  }
  const member = { 'subscriptionData.collaboratorId': 'member1' }
  const selectors: Selector[] = [
    { userId: 'user1' },
    { userId: null },
    { userId: { $in: ['user2', 'user0', 'user2'] } },
    { userId: { $in: ['user1', null] } },
    { userId: { $ne: 'user1' }, _id: { $in: ['client3', 'client0', 'none'] } },
    member,
    { $and: [{ 'subscriptionData.professionalId': 'team1' }, { $and: [member] }] },
    { $or: [{ _id: 'client2' }, member] },
    { $or: [{ personalData: { name: '' } }, member] },
  ]

  test('queries with an index return the same documents, in the same order, as a full search', () => {
    for (let round = 0; round < 200; round++) {
      attempt(4)
      const all = db.Clients.find()
      if (round % 3 === 0) restart()
      expect(db.Clients.find()).toEqual(all)
      for (const selector of selectors) {
        const found = all.filter(compileSelector(selector))
        expect(db.Clients.find(selector)).toEqual(found)
        expect(db.Clients.findOne(selector)).toEqual(found[0])
      }
    }
  })

  test('queries for a period find all matching documents that were not read yet', () => {
    const at = (hours: number) => new Date(hours * 3_600_000)
    transaction(() => {
      for (let index = 0; index < 40; index++) {
        const date = index % 10 ? at((index * 7) % 120) : undefined
        db.CalEvents.insert({ _id: `event${index}`, clientId: some('client'), date } as never)
      }
    })
    const all = db.CalEvents.find()
    const ranges = [{ $gte: at(49) }, { $gt: at(24), $lte: at(72) }, { $lt: at(70) }, { $ne: at(7) }, null]
    for (const date of ranges) {
      for (const selector of [{ date }, { clientId: 'client1', date }]) {
        const found = all.filter(compileSelector(selector))
        restart()
        expect(db.CalEvents.findOne(selector)).toEqual(found[0])
        expect(db.CalEvents.find(selector)).toEqual(found)
      }
    }
  })

  test('a reader is outdated when a result has changed, and rarely when it has not', () => {
    const queries: (() => unknown)[] = selectors.flatMap(selector => [
      () => db.Clients.find(selector),
      () => db.Clients.find(selector, { fields: { userId: 1 }, sort: { userId: -1 }, limit: 3 }),
      () => db.Clients.count(selector),
    ])
    const notified = new Set<Reader>()
    const readers = queries.map(query => {
      const reader: Reader = new Reader(() => notified.add(reader))
      return { query, reader, known: reader.run(query) }
    })
    let needless = 0
    for (let round = 0; round < 200; round++) {
      attempt(60)
      for (const each of readers) {
        const now = each.query()
        const isOutdated = notified.delete(each.reader) && each.reader.isOutdated
        if (isOutdated && isDeepStrictEqual(each.known, now)) needless++
        if (isOutdated) each.known = each.reader.run(each.query)
        expect(isDeepStrictEqual(each.known, now)).toBe(true)
      }
    }
    expect(needless).toBeLessThan(10)
    for (const { reader } of readers) reader.end()
  })
})

const WRITER = ['--import', 'tsx', 'server/store/store.writer.ts']

test('every confirmed transaction survives a full disk, and the error names the disk', async () => {
  closeStore()
  // A limit for the size of files has the same effect as a full disk.
  const full = spawn('sh', ['-c', 'ulimit -f 4000 && exec "$0" "$@"', process.execPath, ...WRITER, folder])
  const [reported, error] = await Promise.all([full.stdout.toArray(), full.stderr.toArray()])
  expect(error.join('')).toContain('SqliteError: disk I/O error')
  open()
  expect(reported.length).toBeGreaterThan(0)
  expect(db.Notes.count()).toBe(2 * reported.join('').trim().split('\n').length)
}, 20_000)

test('every confirmed transaction survives a killed process, which also releases the folder', async () => {
  closeStore()
  const writer = () => spawn(process.execPath, [...WRITER, folder])
  const killed = writer()
  let reported = ''
  killed.stdout.on('data', data => (reported += data))
  while (reported.length < 500) await once(killed.stdout, 'data')

  expect(open).toThrow('Another server')
  const second = writer()
  expect(await once(second, 'exit')).toEqual([1, null])

  killed.kill('SIGKILL')
  await once(killed, 'close')
  open()
  const last = Number(reported.trim().split('\n').at(-1))
  expect(last).toBeGreaterThan(100)
  const stored = db.EmailRegister.find()
  expect(stored).toHaveLength(1)
  const count = Number(stored[0]!._id.slice('only '.length)) + 1
  expect(count).toBeGreaterThan(last)
  expect(db.Notes.count()).toBe(2 * count)
}, 20_000)
