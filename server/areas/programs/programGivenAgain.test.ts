import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { CalEvent } from '@/both/contract/calEvents'
import type { DayTask, ProgramContent } from '@/both/contract/programs'
import { BODY_WEIGHT } from '@/both/storedWords'
import { copy } from '@/both/frozen'
import { changeDay } from '@/both/programWeeks'
import { CLIENT } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { startTeamServer } from '../../testing'
import { atLocal, dayIn } from '../../time/timeZones'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const run = (id: string): DayTask => ({ id, type: 'cardio', title: 'Correr', activity: 'Running' })
const TASKS: DayTask[] = [run('morning'), run('evening'), { id: 'scales', type: 'bodyStats', title: 'Peso' }]

const contentOf = (programId: string) => {
  const { name, description, weeksCounter, program } = db.Programs.findOne(programId)!
  return copy({ name, description, weeksCounter, program }) as ProgramContent
}
const addProgram = async () => {
  const content = contentOf('sampleProgramStrength')
  content.program.weeks = changeDay(content.program.weeks, 0, () => TASKS)
  return (await server.owner.call('addProgramPrivate', content))._id
}
const today = () => atLocal(dayIn('Europe/Madrid'), 12, 'Europe/Madrid')
const give = (_id: string) => server.owner.call('addProgramToClient', { _id }, CLIENT, 'me', today(), 0)
/** Changes the titles of the first tasks of the program, and updates the calendars of its clients. */
const rename = (programId: string, count: number) => {
  const [start, edited] = [contentOf(programId), contentOf(programId)]
  edited.program.weeks = changeDay(edited.program.weeks, 0, tasks =>
    tasks.map((task, at) => (at < count ? { ...task, title: 'Nuevo', updatedAt: new Date() } : task)),
  )
  return server.owner.call('removeProgramToClient', edited, programId, 'me', today(), 0, start)
}
const removeProgram = (programId: string) => {
  const entry = db.Clients.findOne(CLIENT)!.programs!.find(entry => entry.idProgram === programId)!
  return server.owner.call('removeProgramCalEventsToClient', programId, entry.idClientProgram, CLIENT, true)
}
/** Returns the events of the first day of the program, which is today. */
const firstDay = (programOrigin: string) =>
  db.CalEvents.find({
    clientId: CLIENT,
    programOrigin,
    day: dayIn('Europe/Madrid'),
    removed: { $ne: true },
  })
const tasksOf = (programId: string) =>
  Object.fromEntries(firstDay(programId).map(event => [event.programTask?.id, event.completed]))
const train = (eventId: string) =>
  server.client.call('setResults', eventId, { rpe: '5' }, false, { resultCardio: {} })

it.each(['before', 'after'])(
  'does not ask again for a task that was completed while its program was removed: result sent %s the program came back',
  async arrival => {
    const programId = await addProgram()
    await give(programId)
    const [trained] = firstDay(programId)
    await removeProgram(programId)
    if (arrival === 'before') await train(trained!._id)
    await give(programId)
    if (arrival === 'after') await train(trained!._id)
    expect(firstDay(programId)).toHaveLength(TASKS.length)
    expect(tasksOf(programId)).toEqual({ morning: true, evening: false, scales: false })
    await removeProgram(programId)
    await give(programId)
    expect(tasksOf(programId)).toEqual({ morning: true, evening: false, scales: false })
  },
)

it('keeps the second run of a day open when the client completes the first one, which was deleted', async () => {
  const programId = await addProgram()
  await give(programId)
  const [morning] = firstDay(programId)
  await server.owner.call('removeEventToClient', { _id: morning!._id })
  await train(morning!._id)
  expect(tasksOf(programId)).toEqual({ morning: true, evening: false, scales: false })
})

it('completes the new version of a task if the program was changed while the client had the old one open', async () => {
  const programId = await addProgram()
  await giveGroup(programId)
  // A client who has moved to another group can still have events of the former group.
  const [first] = firstDay(programId)
  transaction(() => db.CalEvents.change(first!._id, event => (event.calEventCommunityGroup = 'former')))
  const before = firstDay(programId)
  const opened = before.find(({ type }) => type === 'bodyStats')!
  await rename(programId, TASKS.length)
  expect(firstDay(programId).map(({ title }) => title)).toEqual(['Nuevo', 'Nuevo', 'Nuevo'])
  // The client's device may have unsaved results for these events, and the group shows the results below its posts.
  const placesOf = (events: readonly CalEvent[]) =>
    events.map(event => [event._id, event.calEventCommunityGroup, event.calEventCommunityOrigin])
  expect(placesOf(firstDay(programId))).toEqual(placesOf(before))
  await server.client.call('newBodyStats', CLIENT, opened._id, { metrics: { [BODY_WEIGHT]: '70' } })
  expect(tasksOf(programId)).toEqual({ morning: false, evening: false, scales: true })
})

const waitForDueWork = () => {
  const kinds = ['groupProgram', 'groupProgramEnd']
  return vi.waitFor(() => expect(db.DueWork.count({ kind: { $in: kinds } })).toBe(0))
}
const ofGroup = (programId: string) => ({
  groupId: 'sampleGroupAll',
  programId,
  startDate: dayIn('Europe/Madrid'),
})
const giveGroup = (programId: string) =>
  server.owner.call('addProgramToGroup', { ...ofGroup(programId), addToCalendar: true }).then(waitForDueWork)
const endInGroup = (programId: string) =>
  server.owner.call('removeProgramFromGroup', ofGroup(programId)).then(waitForDueWork)

it.each([
  ['client', give, removeProgram],
  ['group', giveGroup, endInGroup],
])(
  'restores adapted events and no deleted ones when a %s gets a program again',
  async (_whose, begin, end) => {
    const programId = await addProgram()
    await begin(programId)
    const [adapted, deleted] = firstDay(programId)
    const content = { ...adapted!, cardioText: 'SIN SALTOS' }
    await server.owner.call('updateEventToClient', content, adapted!._id, adapted!)
    await server.owner.call('removeEventToClient', { _id: deleted!._id })
    for (let times = 0; times < 2; times++) {
      await end(programId)
      expect(firstDay(programId)).toEqual([])
      await begin(programId)
      expect(tasksOf(programId)).toEqual({ morning: false, scales: false })
      expect(firstDay(programId)).toContainEqual(
        expect.objectContaining({ _id: adapted!._id, cardioText: 'SIN SALTOS' }),
      )
    }
  },
)

it('removes the former group from a restored event, and creates all tasks again if they have no ids', async () => {
  const programId = await addProgram()
  await giveGroup(programId)
  const [adapted] = firstDay(programId)
  await server.owner.call(
    'updateEventToClient',
    { ...adapted!, cardioText: 'SIN SALTOS' },
    adapted!._id,
    adapted!,
  )
  await endInGroup(programId)
  await give(programId)
  const restored = firstDay(programId).find(({ _id }) => _id === adapted!._id)
  expect(restored).toMatchObject({ cardioText: 'SIN SALTOS' })
  expect(restored!.calEventCommunityGroup).toBeUndefined()

  const content = contentOf(programId)
  content.program.weeks = changeDay(content.program.weeks, 0, tasks =>
    tasks.map(({ id: _, ...task }) => task),
  )
  const { _id: older } = await server.owner.call('addProgramPrivate', content)
  await give(older)
  for (const event of firstDay(older))
    await server.owner.call('updateEventToClient', { ...event, title: 'Otro' }, event._id, event)
  await removeProgram(older)
  await give(older)
  expect(firstDay(older)).toHaveLength(TASKS.length)
  const [, evening] = firstDay(older)
  await rename(older, 1)
  expect(firstDay(older)).toContainEqual(evening)

  // These tasks have no ids, so a completed event must not count as the event of all tasks of its type.
  await train(firstDay(older).findLast(({ type }) => type === 'cardio')!._id)
  const [start, edited] = [contentOf(older), contentOf(older)]
  edited.program.weeks = changeDay(edited.program.weeks, 1, () => [
    { ...run(''), id: undefined, title: 'Nadar' },
  ])
  await server.owner.call('removeProgramToClient', edited, older, 'me', today(), 0, start)
  expect(db.CalEvents.find({ clientId: CLIENT, programOrigin: older, title: 'Nadar' })).toHaveLength(1)
})
