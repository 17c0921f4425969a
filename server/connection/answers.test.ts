import { afterAll, beforeAll, expect, test } from 'vitest'
import { randomId } from '@/both/ids'
import { beforeCommit } from '../areas/beforeCommit'
import { now, setNow } from '../time/clock'
import { CLIENT } from '../demo/core'
import { outboxAsJson } from '../mails/outbox'
import { closeStore, db, openStore, transaction } from '../store/store'
import { codeOf, PASSWORD, startTeamServer, type TestClient } from '../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => {
  server = await startTeamServer()
})
afterAll(() => server.stop())

const HOUR = 3_600_000

test('a repeated call of the same user runs only once, even after a restart', async () => {
  const id = randomId()
  const add = (caller: TestClient) => caller.askAnything('addNote', [{ note: 'x', client: CLIENT }], id)
  const notes = db.Notes.count()

  await add(server.owner)
  await add(server.owner)
  expect(await server.owner.call('takenCalls', [id, randomId()])).toEqual([id])
  closeStore()
  openStore(server.dataDir, beforeCommit)
  await add(await server.connectAs('professional@example.com'))
  expect(db.Notes.count()).toBe(notes + 1)
  expect(await codeOf(add(server.stranger))).toBe('notFound')
})

test('a call that an outbox repeats after weeks runs only once', async () => {
  const id = randomId()
  const notes = db.Notes.count()
  for (const days of [0, 3, 20]) {
    setNow(new Date(Date.now() + days * 24 * HOUR))
    await server.owner.askAnything('addNote', [{ note: 'x', client: CLIENT }], id, true)
    await server.owner.call('addNote', { note: 'y', client: CLIENT })
  }
  setNow(null)
  expect(db.Notes.count()).toBe(notes + 4)
})

test('a repeated call waits for the first run, and gets its result', async () => {
  await server.visitor.call('sendResetPwdEmail', 'client@example.com')
  const [link] = outboxAsJson(server.address)[0]!.links
  const token = new URL(link!).pathname.split('/').at(-1)
  const id = randomId()
  const answers = [server.visitor, await server.connectAs()].map(visitor =>
    visitor.askAnything('resetPassword', [token, PASSWORD], id),
  )
  expect(await Promise.all(answers)).toEqual([{ roles: ['client'] }, { roles: ['client'] }])
})

test('a repeated sign-in signs in the new connection, and no token is stored', async () => {
  const id = randomId()
  for (const visitor of [await server.connectAs(), await server.connectAs()]) {
    await visitor.askAnything('signIn', ['client@example.com', PASSWORD], id)
    await visitor.subscribe('clientProfileByID', CLIENT)
  }
  expect(JSON.stringify(db.Answers.find())).not.toContain('token')
})

test('results are stored for a day, and only for calls that have changed data', async () => {
  const add = () => server.owner.call('addNote', { note: 'x', client: CLIENT })
  transaction(() => db.Answers.find().forEach(({ _id }) => db.Answers.remove(_id)))
  for (const hour of [0, 23, 46]) {
    setNow(new Date(Date.now() + hour * HOUR))
    await add()
    await server.owner.call('allCollaborators', { profId: 'sampleProfessional' })
  }
  expect(db.Answers.find().map(({ at }) => Math.round((now().getTime() - at.getTime()) / HOUR))).toEqual([
    23, 0,
  ])
  setNow(null)
})
