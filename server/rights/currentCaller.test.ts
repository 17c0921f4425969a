import { afterAll, beforeAll, expect, it } from 'vitest'
import { COLLABORATORS, PROFESSIONAL } from '../demo/core'
import { db, transaction } from '../store/store'
import { startTeamServer } from '../testing'
import { now } from '../time/clock'
import { onDue, runDueWork, schedule } from '../work/dueWork'
import { defineBulkWork } from '../work/bulkWork'
import { runAsCaller, callerForMember, currentCaller } from './currentCaller'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const [ANNA] = COLLABORATORS
const as = <T>(professionalId: string, work: () => T) =>
  runAsCaller(callerForMember(db.Professionals.findOne(professionalId)!), work)

it('runs due work as the user who requested it, or as the team’s owner if that user has left', async () => {
  const done: [name: string, by?: string][] = []
  const note = (name: string) => done.push([name, currentCaller()?.professional?._id])
  const trial = defineBulkWork<string, string>('trial', name => item => {
    note(name + item)
    schedule({ kind: 'afterTrial', at: now(), payload: name })
  })
  onDue<string>('afterTrial', name => note(`after ${name}`))

  as(ANNA!, () => transaction(() => trial.enqueue('key', 'hers ', ['1', '2'])))
  await as(PROFESSIONAL, () => trial.waitUntilDone('key'))
  runDueWork()
  expect(done.splice(0)).toEqual([
    ['hers 1', ANNA],
    ['hers 2', ANNA],
    ['after hers ', ANNA],
    ['after hers ', ANNA],
  ])

  transaction(() => trial.enqueue('key', 'nobodys ', ['1']))
  await as(ANNA!, () => trial.waitUntilDone('key'))
  as(ANNA!, () => transaction(() => schedule({ kind: 'afterTrial', at: now(), payload: 'she has left' })))
  transaction(() =>
    db.Professionals.change(ANNA!, ({ subscriptionData }) => (subscriptionData!.status = 'canceled')),
  )
  runDueWork()
  expect(done).toEqual([
    ['nobodys 1', undefined],
    ['after nobodys ', undefined],
    ['after she has left', PROFESSIONAL],
  ])
})
