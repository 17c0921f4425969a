import { fork } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'
import { PROFESSIONAL } from '../server/demo/core'
import { connect, type TestClient } from '../server/testing'
import type { Crowd, Member } from './crowdServer'

const CHANGES = 40

/** Subscribes to the same data as a real page: for trainers the list of clients, for clients their home page. */
const openPage = async (address: string, { token, userId, isTrainer }: Member) => {
  const page = await connect(address)
  await page.call('resumeSignIn', token)
  for (const name of ['ownUser', 'defaultLogo', 'profLogo'] as const) await page.subscribe(name)
  if (isTrainer) {
    await page.subscribe('professionalProfile')
    await page.subscribe('exposedProfessionalBySubdomain', 'demo')
    await page.subscribe('clientCounts')
    await page.subscribe('allGuests', 'client')
    await page.subscribe('clientsAssigned', 20, '', [], 'and', { asignated: true })
  } else {
    await page.subscribe('clientProfileByUserIdBasic', userId)
    await page.subscribe('singleProfessionalForClient')
  }
  return page
}

type Change = (owner: TestClient, client: string, index: number) => Promise<unknown>
/** Changes that the owner of the team makes. The keys name the users whose pages show the change. */
const SEEN_BY: Record<string, Change> = {
  nobody: (owner, client, index) => owner.call('addNote', { note: `Note ${index}`, client }),
  'nobody (a hidden field of a listed client)': (owner, _id, index) =>
    owner.call('updateClientAccount', { _id, notes: `Remark ${index}` }, false),
  'every trainer': (owner, _id, index) =>
    owner.call('updateClientAccount', { _id, name: `Name ${index}` }, false),
  'all users': (owner, _id, index) =>
    owner.call('updateProfStage3', {
      _professionalInfo: {
        professionalId: PROFESSIONAL,
        colorBackground: `#0000${10 + index}`,
        colorText: '#ffffff',
      },
      register: false,
    }),
}

const median = (times: number[]) => times.toSorted((one, other) => one - other)[times.length >> 1]!
const pause = (time: number) => new Promise(done => setTimeout(done, time))

/**
 * Measures each change in `SEEN_BY` while `people` users are connected: the time until the response, and the server's
 * processor time.
 */
export const measureChanges = async (people: number) => {
  const server = fork(fileURLToPath(new URL('crowdServer.ts', import.meta.url)), [String(people)])
  const nextMessage = async () => ((await once(server, 'message')) as unknown[])[0]
  const work = async () => {
    server.send('work')
    return (await nextMessage()) as number
  }
  try {
    const { address, ownerToken, client, members } = (await nextMessage()) as Crowd
    const owner = await connect(address)
    await owner.call('resumeSignIn', ownerToken)
    for (const member of members) await openPage(address, member)
    const results: Record<string, { answer: number; work: number }> = {}
    for (const [name, change] of Object.entries(SEEN_BY)) {
      await change(owner, client, CHANGES)
      await pause(200)
      const before = await work()
      const times: number[] = []
      for (let index = 0; index < CHANGES; index++) {
        const started = performance.now()
        await change(owner, client, index)
        times.push(performance.now() - started)
        // Waits until all pages have received the change. Otherwise, the server could send two changes together.
        await pause(50)
      }
      results[name] = { answer: median(times), work: ((await work()) - before) / CHANGES }
    }
    return results
  } finally {
    server.disconnect()
  }
}
