import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { ProgramOfClient } from '@/both/contract/clients'
import { CLIENT, clientId } from '../demo/core'
import { addMissingDays } from './missingDays'
import { db, transaction } from '../store/store'
import { startTestServer } from '../testing'

let server: Awaited<ReturnType<typeof startTestServer>>
beforeAll(async () => void (server = await startTestServer()))
afterAll(() => server.stop())

it('adds missing days in the time zone for which the events were planned', async () => {
  const days = () => [
    db.CalEvents.find({ clientId: CLIENT }).map(({ day }) => day),
    db.CalEventsNutrition.find().map(({ day }) => day),
    db.Reminders.find().map(({ day }) => day),
    db.CalEventsProf.find().map(({ day }) => day),
    db.Clients.findOne(clientId(3))!.programs,
  ]
  const before = days()
  transaction(() => {
    db.Secrets.remove('daysNamed')
    for (const table of [db.CalEvents, db.CalEventsNutrition, db.Reminders, db.CalEventsProf]) {
      for (const { _id } of table.find())
        table.change(_id, draft => void delete (draft as { day?: string }).day)
    }
    db.Clients.change(clientId(3), ({ programs }) => {
      for (const held of programs! as Partial<ProgramOfClient>[]) {
        delete held.startDay
        delete held.endDay
        delete held.timeZone
        delete held.name
      }
    })
  })
  expect(days()).not.toEqual(before)
  addMissingDays()
  await vi.waitFor(() => expect(db.Secrets.findOne('daysNamed')).toBeDefined())
  expect(days()).toEqual(before)
})
