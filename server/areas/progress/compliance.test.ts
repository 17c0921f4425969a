import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { CalEvent } from '@/both/contract/calEvents'
import { setNow } from '../../time/clock'
import { clientId, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { startTestServer } from '../../testing'
import { recalculateComplianceClient } from './compliance'

let server: Awaited<ReturnType<typeof startTestServer>>
beforeAll(async () => void (server = await startTestServer()))
afterAll(async () => {
  setNow(null)
  await server.stop()
})

const CLIENT = clientId(5)
const noon = (day: number) => new Date(2029, 2, day, 12)
const plan = (day: number, completed: boolean, type: CalEvent['type'] = 'workout', createdAt = noon(1)) =>
  db.CalEvents.insert({
    clientId: CLIENT,
    professionalId: PROFESSIONAL,
    type,
    title: '',
    date: noon(day),
    completed,
    createdAt,
  })
const shares = () => {
  transaction(() => recalculateComplianceClient(CLIENT))
  const { week, month } = db.Clients.findOne(CLIENT)!.subscriptionData.compliance!
  return [week, month]
}

it('counts open tasks as missed only after their day, and not if they were planned too late', async () => {
  setNow(new Date(2029, 2, 30, 23, 30))
  expect(shares()).toEqual([undefined, undefined])
  transaction(() => {
    plan(30, false)
    plan(29, true)
    plan(28, false)
    plan(29, true, 'registerActivity')
    plan(28, false, 'liveSession')
    for (const day of [10, 11]) plan(day, true)
    plan(31, false)
    plan(27, false, 'workout', noon(30))
  })
  expect(shares()).toEqual([50, 75])

  // At night, the compliance is recalculated without any call.
  setNow(new Date(2029, 2, 31, 4))
  await vi.waitFor(() =>
    expect(db.Clients.findOne(CLIENT)!.subscriptionData.compliance).toMatchObject({ week: 33, month: 60 }),
  )
})
