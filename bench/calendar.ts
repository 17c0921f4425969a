import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { CalEvent } from '@/both/contract/calEvents'
import { closeStore, db, openStore, transaction } from '../server/store/store'

const CLIENTS = 500
const DAYS = 1000
const DAY = 24 * 3_600_000
const START = Date.UTC(2024, 0, 1, 12)

const eventOf = (index: number): CalEvent => ({
  _id: `event${index}`,
  clientId: `client${index % CLIENTS}`,
  professionalId: 'professional',
  type: 'workout',
  title: 'Fuerza',
  date: new Date(START + Math.trunc(index / CLIENTS) * DAY),
  completed: false,
})

/** Returns the median time that the server needs to find a client's week among half a million events of all clients. */
export const measureWeek = () => {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  openStore(folder, () => {})
  try {
    for (let written = 0; written < CLIENTS * DAYS; written += 10_000)
      transaction(() => {
        for (let index = written; index < written + 10_000; index++) db.CalEvents.insert(eventOf(index))
      })
    const times: number[] = []
    for (let client = 0; client < CLIENTS; client++) {
      const from = START + (client % (DAYS - 7)) * DAY
      const date = { $gte: new Date(from), $lt: new Date(from + 7 * DAY) }
      const started = performance.now()
      const found = db.CalEvents.find({ clientId: `client${client}`, date }, { sort: { date: 1 } })
      times.push(performance.now() - started)
      if (found.length !== 7) throw new Error(`A week has ${found.length} days`)
    }
    return times.toSorted((one, other) => one - other)[CLIENTS >> 1]!
  } finally {
    closeStore()
    rmSync(folder, { recursive: true, force: true })
  }
}
