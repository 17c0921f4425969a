import { afterAll, expect, it, test } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import { methods, publications } from '@/both/contract'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from '../demo/core'
import { db, transaction } from '../store/store'
import { codeOf, insertTags, startTeamServer } from '../testing'
import { findIds } from './argumentIds'
import { samplesOf } from './strangers/samples'

const server = await startTeamServer()
const { owner, collaborator } = server
afterAll(server.stop)

test('finds every id in the arguments of a call, at any depth', () => {
  let state = 7
  const random = (below: number) => (state = (state * 48271) % 2147483647) % below
  const given = new Set<string>()
  const nameOf = (collection: string) => {
    const name = `${collection}${given.size}`
    given.add(name)
    return name
  }
  const sample = samplesOf(random, { nameOf, mention: () => 'mentioned' })
  const missed = Object.entries({ ...methods, ...publications }).flatMap(([method, { args }]) =>
    Array.from({ length: 20 }, () => {
      given.clear()
      const found = new Set(findIds(args, sample(args)).map(({ value }) => value))
      return [...given].filter(name => !found.has(name)).map(name => `${name} in ${method}`)
    }).flat(),
  )
  expect(missed).toEqual([])
})

const product = (...automations: Automation[]) => ({
  name: 'Todo',
  description: '',
  visibleAllClients: true,
  automations,
})
const save = (...automations: Automation[]) =>
  codeOf(owner.call('updateAddonProduct', 'sampleAddon1', product(...automations)))

test.each<[code: string, automation: Automation, remove: () => unknown]>([
  [
    'programGone',
    { type: 'workoutProgram', programId: 'sampleProgramRunning', startDate: 'buyDayP' },
    () => owner.call('removeProgram', 'sampleProgramRunning'),
  ],
  [
    'formGone',
    { type: 'autoForm', formId: ['sampleFormHabits'] },
    () => owner.call('deleteForm', 'sampleFormHabits'),
  ],
  [
    'nutritionGone',
    { type: 'groupNutrition', groupId: ['sampleNutritionGroup'] },
    () => owner.call('removeGroupPlan', 'sampleNutritionGroup'),
  ],
  [
    'personGone',
    { type: 'collaborator', collaboratorId: [COLLABORATORS[1]!] },
    () =>
      transaction(() =>
        db.Professionals.change(COLLABORATORS[1]!, former => {
          former.subscriptionData = { ...former.subscriptionData, status: 'canceled' }
        }),
      ),
  ],
])(
  '%s: a deleted item stays in documents that contain it, but cannot be chosen again',
  async (code, automation, remove) => {
    expect(await save(automation)).toBe('done')
    await remove()
    expect(await save(automation, { type: 'iniChat', message: 'Hola' })).toBe('done')
    expect(await save()).toBe('done')
    expect(await save(automation)).toBe(code)
  },
)

it('removes a deleted tag from an edit that began before the deletion, and refuses it in new edits', async () => {
  insertTags(PROFESSIONAL, 'vip', 'nuevos')
  const begun = { name: 'Guía', description: '', visibleAllClients: ['vip', 'nuevos'] }
  const { _id } = db.FilesForClients.findOne({ owner: PROFESSIONAL })!
  await owner.call('updateDoc', begun, _id)
  const { _id: _tagId } = db.Tags.findOne({ name: 'vip' })!
  await owner.call('deleteClientTags', { _tagId, _profId: PROFESSIONAL, _type: 'client' })
  await owner.call('updateDoc', { ...begun, name: 'Guía nueva' }, _id, begun)
  expect(db.FilesForClients.findOne(_id)).toMatchObject({ name: 'Guía nueva', visibleAllClients: ['nuevos'] })
  expect(await codeOf(owner.call('updateDoc', begun, _id))).toBe('tagDeleted')
})

it('lets collaborators use hidden items of the owner only where their clients already have them', async () => {
  const { _id: clientId } = db.Clients.findOne({ 'subscriptionData.collaboratorId': COLLABORATORS[0] })!
  const ofOwner = { owner: PROFESSIONAL, team: PROFESSIONAL, name: 'Secreto', questions: [] }
  const task = { type: 'programForm', title: 'Formulario', formId: 'planned', date: daysFromNow(3) } as const
  transaction(() => {
    db.Professionals.change(PROFESSIONAL, ({ preferences }) => {
      preferences!.colab = { contentAccess: false, addForms: true }
    })
    for (const _id of ['planned', 'kept']) db.Forms.insert({ _id, ...ofOwner })
    db.CalEvents.insert({
      _id: 'task',
      clientId,
      professionalId: PROFESSIONAL,
      completed: false,
      removed: false,
      ...task,
    })
  })
  const moved = { ...task, date: daysFromNow(4) }
  expect(await codeOf(collaborator.call('updateEventToClient', moved, 'task', task))).toBe('done')
  const other = { ...moved, formId: 'kept' }
  expect(await codeOf(collaborator.call('updateEventToClient', other, 'task', moved))).toBe('notFound')
  expect(await codeOf(collaborator.call('duplicateForm', 'kept'))).toBe('notFound')

  const workouts = db.Workouts.find({ owner: PROFESSIONAL, public: { $ne: true } })
  const isPlanned = ({ _id }: { _id: string }) => db.CalEvents.count({ clientId, 'workout._id': _id }) > 0
  const plan = (_id: string) => {
    const workout = { _id, name: 'Copia', exercises: [] }
    const event = { clientId, type: 'workout', title: 'Copia', date: daysFromNow(3), workout } as const
    return codeOf(collaborator.call('addEventToClient', event))
  }
  const [used, hidden] = [workouts.find(isPlanned)!, workouts.find(workout => !isPlanned(workout))!]
  expect([await plan(used._id), await plan(hidden._id)]).toEqual(['done', 'notFound'])
  expect(await codeOf(collaborator.call('duplicateWorkout', hidden._id))).toBe('notFound')

  const content = { name: 'Propio', description: '', weeksCounter: 0, program: { weeks: [] } }
  const { _id: own } = await collaborator.call('addProgramPrivate', content)
  transaction(() => {
    const program = db.Programs.findOne({ owner: PROFESSIONAL })!
    db.Programs.insert({ ...program, _id: 'keptProgram' })
  })
  await collaborator.subscribe('getProgram', ['keptProgram', own])
  expect(collaborator.documents('Programs').map(({ _id }) => _id)).toEqual([own])
  // A rejected program can be submitted again, even if its author cannot see the program that follows it.
  const next = { nextProgramId: 'keptProgram', startDate: 'daysBeforeProg', daysBefore: 3 } as const
  const followed = { ...content, nextProgram: next }
  transaction(() => {
    const ofAuthor = {
      owner: COLLABORATORS[0],
      team: PROFESSIONAL,
      type: 'programs',
      validated: false,
    } as const
    db.SentBack.insert({ _id: 'sentBack', ...followed, ...ofAuthor })
  })
  const again = { ...followed, name: 'Otra vez' }
  expect(await codeOf(collaborator.call('updateProgramToValidate', again, 'sentBack', followed))).toBe('done')
})
