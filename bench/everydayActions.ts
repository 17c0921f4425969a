/**
 * Measures how long everyday actions take, such as searching an exercise, opening the calendar of a client, or writing
 * a message.
 *
 *     node_modules/.bin/tsx bench/everydayActions.ts [FOLDER]
 *
 * FOLDER is a folder that `bench/business.ts` has created. Use a copy of this folder, because the changes are stored
 * there. Without FOLDER, the sample data is used.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { userByEmail } from '../server/areas/accounts/accounts'
import { ACCOUNTS, CLIENT, clientId, PROFESSIONAL } from '../server/demo/core'
import { startServer } from '../server/main'
import { connect, type TestClient } from '../server/testing'
import { buildBusiness, PASSWORD } from './business'
import { issueToken } from '../server/rights/signIns'

const ROUNDS = 20
const DAY = 24 * 3_600_000
const daysAway = (days: number) => new Date(Date.now() + days * DAY)

const signIn = async (address: string, email: string) => {
  const userId = userByEmail(email)!._id
  const page = await connect(address)
  await page.call('resumeSignIn', issueToken(userId))
  for (const name of ['ownUser', 'defaultLogo', 'profLogo', 'getAllSessionTypes'] as const)
    await page.subscribe(name)
  return { page, userId }
}

const openHome = async (page: TestClient, userId: string) => {
  const ends = [
    await page.subscribe('clientProfileByUserIdBasic', userId),
    await page.subscribe('singleProfessionalForClient'),
    await page.subscribe('calEvents', userId, 1, daysAway(0), 20),
    await page.subscribe('calEventsNutritionClient', userId, 1, daysAway(0), 20),
    await page.subscribe('clientReminders', daysAway(0), 20),
    await page.subscribe('allConversationsClients'),
  ]
  return () => ends.forEach(end => end())
}

const openMonth = async (page: TestClient, client: string) => {
  const month = [client, daysAway(-15), daysAway(15)] as const
  const ends = [
    await page.subscribe('clientProfileByID', client),
    await page.subscribe('allCalEventsPerClient', ...month),
    await page.subscribe('allRemindersPerClient', ...month),
    await page.subscribe('calEventsNutrition', client),
  ]
  return () => ends.forEach(end => end())
}

const exercise = (name: string) => ({
  name: { es: name, default: name },
  description: { es: '', default: '' },
  tags: { es: ['core'], default: ['core'] },
  url: false as const,
  images: false as const,
})
const text = (_content: string, _to: string) => ({ _content, _to, _target: 'clients' as const })

type Action = (round: number) => Promise<unknown>
const everydayWrites = (owner: TestClient, client: TestClient): Record<string, Action> => {
  const events: string[] = []
  const exercises: string[] = []
  const cardio = { clientId: CLIENT, type: 'cardio' as const, title: 'Correr', activity: 'Running' }
  const activity = { clientId: CLIENT, type: 'registerActivity' as const, title: 'Escalada', payload: {} }
  return {
    'add a note': round => owner.call('addNote', { note: `Nota ${round}`, client: CLIENT }),
    'rename a client': round =>
      owner.call('updateClientAccount', { _id: clientId(5), name: `Alba ${round}` }, false),
    'plan a task': async round =>
      events.push(await owner.call('addEventToClient', { ...cardio, date: daysAway(round) })),
    'remove a task': round => owner.call('removeEventToClient', { _id: events[round]! }),
    'write to a client': round => owner.call('addMessage', text(`Hola ${round}`, CLIENT)),
    'write to the trainer': round => client.call('addMessage', text(`Hola ${round}`, PROFESSIONAL)),
    'record an activity': () =>
      client.call('addEventToClient', { ...activity, date: daysAway(0), completed: false }),
    'add an exercise': async round =>
      exercises.push((await owner.call('addExercisePrivate', exercise(`Plancha ${round}`)))._id),
    'change an exercise': round =>
      owner.call(
        'updateExercise',
        exercise(`Puente ${round}`),
        exercises[round]!,
        [],
        exercise(`Plancha ${round}`),
      ),
    'open a page': () => client.call('registerActivityInApp', '', 'browser', '1.0_7', 'Europe/Madrid', -60),
  }
}

const median = (times: number[]) => times.toSorted((one, other) => one - other)[times.length >> 1]!

async function time(act: Action) {
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    const started = performance.now()
    await act(round)
    times.push(performance.now() - started)
    await new Promise(done => setTimeout(done, 10))
  }
  return { usual: median(times), slowest: Math.max(...times) }
}

export async function measureEverydayActions(folder: string) {
  const started = performance.now()
  const server = await startServer({
    port: 0,
    host: '127.0.0.1',
    dataDir: folder,
    demoPassword: PASSWORD,
    testMode: true,
  })
  try {
    const start = performance.now() - started
    const owner = (await signIn(server.address, ACCOUNTS.professional)).page
    const { page: client, userId } = await signIn(server.address, ACCOUNTS.client)
    const visitor = (await signIn(server.address, ACCOUNTS.professional)).page
    // Keeps the list of exercises open while the searches are measured.
    await visitor.subscribe('allExercises', 20, '', true, [], 'or', 'es')
    const results: Record<string, { usual: number; slowest: number }> = {
      'start the server': { usual: start, slowest: start },
      'open a client’s month': await time(async round => (await openMonth(visitor, clientId(round)))()),
      'open a client’s home': await time(async () => (await openHome(client, userId))()),
      'search an exercise': await time(async round =>
        (
          await visitor.subscribe(
            'allExercises',
            20,
            'sentadilla'.slice(0, 1 + (round % 10)),
            true,
            [],
            'or',
            'es',
          )
        )(),
      ),
    }
    await openHome(client, userId)
    await openMonth(owner, CLIENT)
    await owner.subscribe('professionalProfile')
    await owner.subscribe('clientCounts')
    await owner.subscribe('clientsAssigned', 20, '', [], 'and', {})
    await owner.subscribe('allExercises', 20, '', true, [], 'or', 'es')
    await owner.subscribe('messagesWithPartner', CLIENT, 30)
    for (const [name, act] of Object.entries(everydayWrites(owner, client))) results[name] = await time(act)
    return results
  } finally {
    await server.stop()
  }
}

const inFolder = async <T>(work: (folder: string) => Promise<T>) => {
  const folder = await mkdtemp(join(tmpdir(), 'bench-'))
  try {
    return await work(folder)
  } finally {
    await rm(folder, { recursive: true })
  }
}

/** Measures the everyday actions twice: with the sample data, and with a big business. */
export async function compareEverydayActions() {
  delete process.env.DEMO_CLIENTS
  const sample = await inFolder(measureEverydayActions)
  const big = await inFolder(async folder => {
    await buildBusiness(folder)
    return measureEverydayActions(folder)
  })
  return Object.keys(sample).map(name => ({ name, sample: sample[name]!.usual, big: big[name]!.usual }))
}

const [, script, given] = process.argv
if (script && import.meta.url === pathToFileURL(script).href) {
  const results = await (given ? measureEverydayActions(given) : inFolder(measureEverydayActions))
  for (const [name, { usual, slowest }] of Object.entries(results))
    console.log(`${name.padEnd(24)}${usual.toFixed(1).padStart(8)} ms, at most ${slowest.toFixed(1)}`)
}
