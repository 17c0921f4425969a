import { afterAll, afterEach, beforeAll, expect, it } from 'vitest'
import type { WorkoutContent } from '@/both/contract/workouts'
import { copy } from '@/both/frozen'
import { ACCOUNTS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { now, setNow } from '../../time/clock'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => {
  server = await startTeamServer()
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, ({ preferences }) => (preferences!.colab!.validateContent = true)),
  )
})
afterAll(() => server.stop())
afterEach(() => setNow(null))

const later = () => setNow(new Date(now().getTime() + 60_000))
const waiting = (id: string) =>
  db.ItemsToValidate.findOne(id) as (WorkoutContent & { handedInAt: Date }) | undefined
const contentOf = ({ name, description, exercises }: WorkoutContent) => copy({ name, description, exercises })
const mails = () => db.Outbox.find({ to: ACCOUNTS.collaborator }).map(({ subject }) => subject)

/** Adds an approved workout of the collaborator, and a first change that waits for approval. */
const handIn = async () => {
  const { owner, collaborator } = server
  const start = { name: 'Pierna', description: 'Sin saltos', exercises: [] }
  const { _id } = await collaborator.call('addWorkoutToValidate', start)
  await owner.call('validateWorkout', _id, waiting(_id)!.handedInAt)
  const first = { ...start, name: 'Pierna A' }
  await collaborator.call('updateWorkoutReturnValidation', first, _id, start)
  return { _id, first }
}

it('refuses decisions about an outdated version, and mails the author when an item is discarded', async () => {
  const { owner, collaborator } = server
  const { _id, first } = await handIn()
  const read = (await owner.call('waitingVersion', _id))!
  expect(read).toEqual({ handedInAt: waiting(_id)!.handedInAt, ownerName: 'Diego Navarro' })
  later()
  await collaborator.call('updateWorkoutToValidate', { ...first, name: 'Pierna B' }, _id, first)
  const outcomes = [
    owner.call('removeItemToValidate', _id, read.handedInAt!),
    owner.call('removeWorkout', _id, read.handedInAt!),
    owner.call('removeWorkout', _id, null),
  ]
  expect(await Promise.all(outcomes.map(codeOf))).toEqual(Array(3).fill('handedInAgain'))
  expect([waiting(_id)!.name, mails()]).toEqual(['Pierna B', []])

  await owner.call('removeItemToValidate', _id, waiting(_id)!.handedInAt)
  expect([waiting(_id), mails()]).toEqual([undefined, ['«Pierna B» no se ha aprobado']])
  // Authors get no mail if they discard their own item. `undefined` stands for `versionRead`, which pages of older
  // versions of the application do not send.
  const other = await handIn()
  await collaborator.call('removeItemToValidate', other._id, undefined as never)
  await collaborator.call('removeWorkout', other._id, null)
  expect(mails()).toHaveLength(1)
})

it.each<
  [decision: string, decide: (id: string, version: Date) => Promise<unknown>, name: string, isNew?: boolean]
>([
  ['sent back', (id, version) => server.owner.call('removeItemToValidate', id, version), 'Pierna A'],
  ['approved', (id, version) => server.owner.call('validateWorkout', id, version), 'Pierna A'],
  ['deleted', (id, version) => server.owner.call('removeWorkout', id, version), 'Pierna A', true],
])(
  'submits the complete item again if it was %s while its author edited it',
  async (decision, decide, name, isNew) => {
    const { owner, collaborator } = server
    for (const method of ['updateWorkoutToValidate', 'updateWorkoutReturnValidation'] as const) {
      const { _id, first } = await handIn()
      await decide(_id, waiting(_id)!.handedInAt)
      if (!isNew) {
        const approved = contentOf(db.Workouts.findOne(_id)!)
        await owner.call('updateWorkout', { ...approved, mode: 'simple' }, _id, approved)
      }
      const description = `${decision}, then ${method}`
      await collaborator.call(method, { ...first, description }, _id, first)
      const found = db.ItemsToValidate.findOne({ description } as never)!
      expect(found).toMatchObject({ name, replaces: !isNew, ...(!isNew && { _id, mode: 'simple' }) })
      expect(found._id === _id).toBe(!isNew)
    }
  },
)

it('applies an edit to the approved version if the edit began with it', async () => {
  const { owner, collaborator } = server
  const { _id } = await handIn()
  await owner.call('removeItemToValidate', _id, waiting(_id)!.handedInAt)
  const start = contentOf(db.Workouts.findOne(_id)!)
  await collaborator.call('updateWorkout', { ...start, description: 'Otra' }, _id, start)
  expect(waiting(_id)).toMatchObject({ name: 'Pierna', description: 'Otra' })
})

it('keeps the file of a discarded document until its author discards it, too', async () => {
  const { owner, collaborator } = server
  const { _id: userId } = db.Users.findOne({ email: ACCOUNTS.collaborator })!
  const { _id: _, ...file } = db.Documents.findOne()!
  const docId = transaction(() => db.Documents.insert({ ...file, userId }))
  const first = { name: 'Guía', description: '', visibleAllClients: false }
  const { _id } = await collaborator.call('addDocumentToValidate', { ...first, docId })
  await owner.call('removeItemToValidate', _id, waiting(_id)!.handedInAt)
  await collaborator.call('updateDocToValidate', { ...first, name: 'Guía 2' }, _id, first)
  expect(waiting(_id)).toMatchObject({ name: 'Guía 2', docId, replaces: false })
  expect(db.Documents.findOne(docId)).toBeDefined()
  await collaborator.call('removeItemToValidate', _id, waiting(_id)!.handedInAt)
  expect(db.Documents.findOne(docId)).toBeUndefined()
})
