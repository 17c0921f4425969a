/**
 * Runs random sequences of changes: clients change their tags, groups get and lose programs, trainers edit programs,
 * and the server is killed. After each sequence, the calendars must match the programs of the groups.
 */
import { afterAll, expect, it, vi } from 'vitest'
import type { DayTask, ProgramContent } from '@/both/contract/programs'
import { daysAfter } from '@/both/days'
import { copy } from '@/both/frozen'
import { programsOf } from '@/both/groupRules'
import { changeDay, tasksByDay } from '@/both/programWeeks'
import { createRandom } from '@/both/testing'
import { ACCOUNTS, clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { insertTags, startTeamServer, type TestClient } from '../../testing'
import { now, setNow } from '../../time/clock'
import { runDueWork } from '../../work/dueWork'
import { isMember } from '../groups'

/**
 * Bulk work waits here before each client. The test continues it in a random order, or lets it fail as if the server
 * was killed.
 */
const waiting = vi.hoisted((): { proceed: () => void; kill: (error: Error) => void }[] => [])
vi.mock('../../work/inSlices', async () => {
  const { transaction: whole } = await import('../../store/store')
  return {
    async inSlices<T>(items: readonly T[], work: (item: T) => void) {
      for (const item of items) {
        await new Promise<void>((proceed, kill) => waiting.push({ proceed, kill }))
        whole(() => work(item))
      }
    },
  }
})
// Stops the timer of the due work, so that due work only runs when the test calls `runDueWork`.
vi.useFakeTimers({ toFake: ['setInterval'] })
vi.spyOn(console, 'error').mockImplementation(() => {})

const { owner, collaborator, connectAs, stop } = await startTeamServer()
afterAll(stop)
afterAll(() => setNow(null))

const TAGS = ['lunes', 'martes', 'jueves']
insertTags(PROFESSIONAL, ...TAGS)
const MEMBERS = [3, 4, 5].map(clientId)
const TODAY = '2027-01-10'
const STARTS = [-3, 1].map(days => daysAfter(TODAY, days))

transaction(() => {
  db.Professionals.change(PROFESSIONAL, ({ preferences }) => {
    preferences!.colab = { ...preferences!.colab, validateContent: false }
  })
  MEMBERS.forEach((_id, at) =>
    db.Clients.change(_id, ({ subscriptionData }) => {
      subscriptionData.collaboratorId = [COLLABORATORS[at % 2]!]
    }),
  )
})

const nextTick = () => new Promise(resolve => setTimeout(resolve))
const KINDS = ['groupProgram', 'groupProgramEnd', 'groupMoves', 'groupOpened', 'renewProgram', 'giveToMany']
async function finishWork() {
  while (waiting.length || db.DueWork.count({ kind: { $in: KINDS } })) {
    setNow(new Date(+now() + 60_000))
    runDueWork()
    for (const { proceed } of waiting.splice(0)) proceed()
    await nextTick()
  }
}

const contentOf = (programId: string) => {
  const { name, description, weeksCounter, program } = db.Programs.findOne(programId)!
  return copy({ name, description, weeksCounter, program }) as ProgramContent
}
let lastTask = 0
const newTask = (): DayTask => {
  const id = `task ${++lastTask}`
  return { id, type: 'cardio', title: id, activity: 'running', cardioText: '', updatedAt: now() }
}

const groups = () => db.CommunityGroups.find({ name: 'Vida' })
const addProgram = (groupId: string, programId: string, startDate: string) =>
  owner.call('addProgramToGroup', { groupId, programId, startDate, addToCalendar: true })

/** Creates two groups with the same program, and returns the id of the program. */
async function createGroups() {
  transaction(() => {
    for (const { _id } of groups()) db.CommunityGroups.remove(_id)
    for (const _id of MEMBERS)
      db.Clients.change(_id, client => void Object.assign(client, { tags: [], programs: [] }))
  })
  await finishWork()
  setNow(new Date(`${TODAY}T09:00Z`))
  const content = contentOf('sampleProgramStrength')
  content.program.weeks = content.program.weeks.slice(0, 2)
  for (let day = 0; day < 14; day++)
    content.program.weeks = changeDay(content.program.weeks, day, () => (day % 4 ? [] : [newTask()]))
  const { _id: programId } = await collaborator.call('addProgramPrivate', content)
  for (const tag of TAGS.slice(0, 2)) {
    const group = { name: 'Vida', description: '', owner: PROFESSIONAL, tags: [tag], createdAt: now() }
    const groupId = transaction(() => db.CommunityGroups.insert({ ...group, tagsLogic: 'or' }))
    await addProgram(groupId, programId, STARTS[0]!)
  }
  return programId
}

const setTags = (_id: string, tags: string[]) =>
  transaction(() => db.Clients.change(_id, client => void (client.tags = tags)))

/** Checks that the coming events on the calendars match the programs of the groups. */
function checkCalendars(programId: string, gifts: readonly string[], history: readonly string[]) {
  const tasks = tasksByDay(db.Programs.findOne(programId)!.program!.weeks)
  const daysFrom = (start: string) =>
    tasks.flatMap((dayTasks, index) => dayTasks.map(({ title }) => `${daysAfter(start, index)} ${title}`))
  for (const clientId of MEMBERS) {
    const events = db.CalEvents.find({ clientId, programOrigin: programId, removed: { $ne: true } })
    const own = groups().filter(group => isMember({ _id: clientId }, group))
    const starts = own.flatMap(programsOf).map(({ startDate }) => String(startDate))
    const wanted = [...new Set([...starts, ...gifts])].flatMap(daysFrom)
    const coming = (lines: string[]) => lines.filter(line => line >= TODAY).toSorted()
    expect(coming(events.map(({ day, title }) => `${day} ${title}`)), history.join('\n')).toEqual(
      coming(wanted),
    )
  }
}

it.each(Array.from({ length: 15 }, (_, sequence) => sequence))(
  'keeps the calendars of all members correct during random changes: sequence %i',
  async sequence => {
    const programId = await createGroups()
    const random = createRandom(sequence)
    const pickOne = <T>(things: readonly T[]) => things[random(things.length)]!
    const someTags = () => TAGS.filter(() => random(2))
    const [history, gifts, calls]: [string[], string[], Promise<unknown>[]] = [[], [], []]

    /**
     * Makes a call, and returns as soon as its bulk work is stored. Other changes can then happen before the work is
     * done.
     */
    async function startCall(
      email: string,
      call: (who: TestClient) => Promise<unknown>,
      isStored: () => boolean,
    ) {
      const who = await connectAs(email)
      // The call fails if the server is killed.
      calls.push(
        call(who)
          .catch(() => {})
          .finally(who.close),
      )
      while (!isStored()) await nextTick()
    }
    function save(email: string, change = (_content: ProgramContent) => {}) {
      const [start, content, before] = [
        contentOf(programId),
        contentOf(programId),
        db.Programs.findOne(programId),
      ]
      change(content)
      return startCall(
        email,
        who => who.call('removeProgramToClient', content, programId, 'me', now(), -60, start),
        () => db.Programs.findOne(programId) !== before,
      )
    }

    const actions = {
      changeTags: () => setTags(pickOne(MEMBERS), someTags()),
      changeRule() {
        const [{ _id }, tags] = [pickOne(groups()), someTags()]
        transaction(() => db.CommunityGroups.change(_id, group => void (group.tags = tags)))
      },
      async addProgram() {
        const group = pickOne(groups())
        const startDate = pickOne(STARTS)
        if (programsOf(group).every(entry => entry.startDate !== startDate))
          await addProgram(group._id, programId, startDate)
      },
      async removeProgram() {
        const { _id: groupId, ...group } = pickOne(groups())
        const [entry] = programsOf(group)
        if (entry)
          await owner.call('removeProgramFromGroup', { groupId, programId, startDate: entry.startDate })
      },
      editProgram: () =>
        save(ACCOUNTS.professional, ({ program }) => {
          program.weeks = changeDay(program.weeks, random(14), tasks => (tasks.length ? [] : [newTask()]))
        }),
      saveAsColleague: () => save(ACCOUNTS.collaborator),
      async giveToMany() {
        if (gifts.length) return
        gifts.push(daysAfter(TODAY, 20))
        const choice = { selectedClients: MEMBERS, allClientsCheck: false, filterTags: [] }
        const gift = {
          typeEvent: 'program',
          event: { _id: programId },
          dateObject: new Date(`${gifts[0]}T11:00Z`),
        }
        await startCall(
          ACCOUNTS.professional,
          who => who.call('assignMassiveEvents', { ...gift, offset: -60, ...choice }),
          () => db.DueWork.count({ kind: 'giveToMany' }) > 0,
        )
      },
      async advanceClock() {
        setNow(new Date(+now() + 1000))
        await nextTick()
      },
      async continueWork() {
        for (let left = random(6); left && waiting.length; left--) {
          waiting.splice(random(waiting.length), 1)[0]!.proceed()
          await nextTick()
        }
      },
      async killServer() {
        for (const { kill } of waiting.splice(0)) kill(new Error('killed'))
        await nextTick()
      },
    }
    const names = Object.keys(actions) as (keyof typeof actions)[]
    for (const _id of MEMBERS) setTags(_id, someTags())
    if (random(2)) await finishWork()
    for (let step = 0; step < 30; step++) {
      const name = pickOne([...names, 'changeTags', 'advanceClock', 'continueWork'] as const)
      history.push(name)
      await actions[name]()
    }
    await finishWork()
    await Promise.all(calls)
    checkCalendars(programId, gifts, history)
  },
)
