import { afterAll, beforeAll, expect, it } from 'vitest'
import { CLIENT, PROFESSIONAL } from '../../demo/core'
import { mayOpen } from '../../http/fileAccess'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { runDueWork } from '../../work/dueWork'
import { callerForMember } from '../currentCaller'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

it('due work gives nobody access to a file by its id', async () => {
  const { stranger } = server
  const photo = db.Images.findOne(db.Clients.findOne(CLIENT)!.evolution!.photos![0]!.front!)!
  const unshared = db.Documents.findOne(db.FilesForClients.findOne({ owner: PROFESSIONAL })!.docId)!
  const opened = () => {
    const thief = callerForMember(db.Professionals.findOne('strangerProfessional')!)
    return [photo, unshared].filter(file => mayOpen(thief, file))
  }
  transaction(() =>
    db.Clients.change('strangerClient', ({ subscriptionData }) => {
      subscriptionData.collaboratorId = ['strangerProfessional']
    }),
  )

  const program = (...dayTasks: object[]) => ({
    name: 'Trampa',
    description: '',
    weeksCounter: 1,
    program: { weeks: [{ weekNumber: 1, weekDays: [{ dayNumber: 1, dayTasks }] }] },
  })
  const workout = { name: 'Fotos', exercises: [], images: [photo._id] }
  const training = { type: 'workout', title: 'Fotos', id: 'photos', workout }
  const content = { type: 'audio', id: unshared._id, duration: '00:01' }
  const message = { type: 'programMsg', title: 'Documento', id: 'document', time: '10', content }
  const saved = await stranger.askAnything('addProgramPrivate', [program(training)])
  const { _id } = saved as { _id: string }
  const toAll = { selectedClients: [], allClientsCheck: true, filterTags: [], assignAndOr: 'or' }
  const gift = { typeEvent: 'program', event: { _id }, dateObject: new Date(), offset: 0, ...toAll }
  await stranger.askAnything('assignMassiveEvents', [gift])
  expect(db.CalEvents.findOne({ clientId: 'strangerClient' })).toMatchObject({ title: 'Fotos' })

  const toFollowers = [program(training, message), _id, 'me', new Date(), 0, program(training)]
  expect(await codeOf(stranger.askAnything('removeProgramToClient', toFollowers))).toBe('notFound')
  expect(await codeOf(stranger.askAnything('addProgramPrivate', [program(message)]))).toBe('notFound')
  runDueWork()
  expect(opened()).toEqual([])
})
