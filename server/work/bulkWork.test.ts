import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { setNow } from '../time/clock'
import { ACCOUNTS, PROFESSIONAL } from '../demo/core'
import { startServer } from '../main'
import { db } from '../store/store'
import { codeOf, connect, PASSWORD } from '../testing'

let folder: string
beforeAll(() => void (folder = mkdtempSync(join(tmpdir(), 'many-'))))
afterAll(() => rmSync(folder, { recursive: true }))

/** Starts a server with many clients in its own process, so that the test can kill it. */
async function startOther() {
  const env = { ...process.env, DATA_DIR: folder, PORT: '0', DEMO_PASSWORD: PASSWORD, DEMO_CLIENTS: '300' }
  const other = spawn(process.execPath, ['--import', 'tsx', 'server/run.ts'], { env })
  let said = ''
  other.stdout.on('data', data => (said += data))
  const address = await vi.waitFor(() => /Ready at (\S+)/.exec(said)![1]!)
  return { address, kill: () => new Promise(resolve => other.on('exit', resolve).kill('SIGKILL')) }
}

const DAY = new Date('2031-01-10T11:00Z')
const toAll = { selectedClients: [], allClientsCheck: true, filterTags: [], assignAndOr: 'or' as const }
const gift = {
  typeEvent: 'program',
  event: { _id: 'sampleProgramYear' },
  dateObject: DAY,
  offset: -60,
  ...toAll,
}

it('bulk work continues after the server was killed, and is done once for every client', async () => {
  const other = await startOther()
  const owner = await connect(other.address)
  await owner.call('signIn', ACCOUNTS.professional, PASSWORD)
  const held = { unassignId: gift.event._id, type: 'program' as const, date: DAY }
  await owner.subscribe('clientsMassiveUnasign', { ...held, limit: 1, selectedTags: [], _selectedIds: [] })
  const before = owner.counts.clientsAllCount!
  owner.call('assignMassiveEvents', gift).catch(() => {})
  await vi.waitFor(() => expect(owner.counts.clientsAllCount).toBeGreaterThan(before), { interval: 1 })
  await other.kill()

  const settings = { port: 0, host: '127.0.0.1', dataDir: folder, testMode: true }
  const server = await startServer(settings)
  const given = () =>
    db.Clients.find({
      'subscriptionData.professionalId': PROFESSIONAL,
      'subscriptionData.collaboratorId.0': { $exists: true },
    })
      .filter(({ subscriptionData }) => !subscriptionData.archived)
      .map(
        ({ programs = [] }) =>
          programs.filter(({ idProgram, startDate }) => idProgram === gift.event._id && +startDate === +DAY)
            .length,
      )
  expect(new Set(given())).toEqual(new Set([0, 1]))
  setNow(new Date(Date.now() + 120_000))
  await vi.waitFor(() => expect(new Set(given())).toEqual(new Set([1])))

  const again = await connect(server.address)
  await again.call('signIn', ACCOUNTS.professional, PASSWORD)
  expect(await codeOf(again.call('assignMassiveEvents', gift))).toBe('programThere')
  setNow(null)
  await server.stop()
})
