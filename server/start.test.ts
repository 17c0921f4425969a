import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { addLanding } from './demo/landing'
import { startServer } from './main'
import { explainStartError } from './startErrors'
import { db } from './store/store'

vi.mock('./demo/landing', async original => {
  const landing = await original<typeof import('./demo/landing')>()
  return { ...landing, addLanding: vi.fn(landing.addLanding) }
})

let dataDir: string
beforeEach(() => void (dataDir = mkdtempSync(join(tmpdir(), 'start-'))))
afterEach(() => rmSync(dataDir, { recursive: true }))

const start = (folder = dataDir) => startServer({ port: 0, host: '127.0.0.1', dataDir: folder })

it('completes the sample data after the first start was interrupted', async () => {
  vi.mocked(addLanding).mockRejectedValueOnce(new Error('Power cut'))
  await expect(start()).rejects.toThrow('Power cut')
  const server = await start()
  const withPictures = [
    db.Recipes.count({ images: { $ne: null } }),
    db.Clients.count({ imgId: { $ne: null } }),
    db.Messages.count({ type: 'photo' }),
    db.Professionals.count({ landingInfo: { $ne: null } }),
  ]
  await server.stop()
  expect(withPictures.every(Boolean)).toBe(true)
  expect(withPictures[2]).toBe(1)
})

it.each([
  [
    'a damaged database',
    () => writeFileSync(join(dataDir, 'store.db'), 'no database '.repeat(500)),
    'damaged',
  ],
  ['a database that is a folder', () => mkdirSync(join(dataDir, 'store.db')), 'Nothing can be written'],
  ['a folder that is a file', () => writeFileSync((dataDir += '/file'), ''), 'Nothing can be written'],
])('explains %s in one line', async (_, prepare, explanation) => {
  const root = dataDir
  prepare()
  const error = await start().catch((reason: Error) => reason)
  const line = explainStartError(error as Error, { port: 0, dataDir })
  dataDir = root
  expect(line).toContain(explanation)
  expect(line).not.toContain('\n')
})
