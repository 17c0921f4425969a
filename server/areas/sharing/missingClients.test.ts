import { afterAll, beforeAll, expect, it } from 'vitest'
import { z } from 'zod'
import { methods } from '@/both/contract'
import { clientId, COLLABORATORS } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { db, transaction } from '../../store/store'
import { insertTags, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const [DIEGO, HANNAH] = COLLABORATORS as [string, string]
const [STAYS, LEAVES] = [clientId(5), clientId(6)]
const careFor = (id: string, member: string) =>
  transaction(() =>
    db.Clients.change(id, ({ subscriptionData }) => void (subscriptionData.collaboratorId = [member])),
  )

const date = new Date('2100-03-01T18:15Z')
const session = (participants: string[]) => ({
  _tagsSelected: 'public' as const,
  _dateForCalEvent: date,
  _dateTime: date,
  _liveSessionPayload: {
    title: 'Fuerza',
    duration: 45,
    sessionType: 'face2face' as const,
    participants,
    categorySession: { _id: sessionTypeId(0) },
  },
})

/**
 * These methods are not checked below. They only read data of the chosen clients, or it does no harm if a client is
 * missing.
 */
const UNCHECKED_METHODS = [
  ...['clientsWithoutVoucher', 'datesOverLimit', 'getParticipantsEvent', 'getClientsInfo', 'findClientIds'],
  ...['clientsWithoutMail', 'leaveServicesWaiting'],
]
const takesClients = ({ args }: { args: z.ZodType }) =>
  /"items":\{[^{}]*"collection":"Clients"/.test(
    JSON.stringify(z.toJSONSchema(args, { unrepresentable: 'any', io: 'input' })),
  )

it('refuses a bulk action if a colleague has taken over one of the chosen clients in the meantime', async () => {
  const { collaborator, owner } = server
  for (const id of [STAYS, LEAVES]) careFor(id, DIEGO)
  insertTags(db.Clients.findOne(STAYS)!.subscriptionData.professionalId, 'lluvia')
  const picked = [STAYS, LEAVES]
  const workout = 'sampleWorkoutLegs'
  const taken = {
    libraryEventId: workout,
    type: 'workout' as const,
    date: new Date('2100-01-01'),
    selectedTags: [],
  }
  const gift = { typeEvent: 'workout', event: { _id: workout }, filterTags: [], assignAndOr: 'or' as const }
  const give = (selectedClients: string[]) =>
    collaborator.call('assignMassiveEvents', {
      ...gift,
      selectedClients,
      allClientsCheck: false,
      dateObject: date,
      offset: 0,
    })
  expect(await give(picked)).toBe(2)
  const _liveSessionId = await collaborator.call('createMeeting', session(picked))
  const edit = (_participants: string[], oldParticipants: string[]) =>
    collaborator.call('editMeeting', { _liveSessionId, _participants, oldParticipants })
  const remind = (participants: string[]) =>
    collaborator.call('createReminder', { reminder: { title: 'Fotos', date, duration: 0, participants } })
  const _id = await remind([STAYS])
  const selection = { _allClients: false, _findFilters: {} }
  const tagging = { _inputTags: ['lluvia'], overWriteTags: false, forAutomation: false, ...selection }
  const message = { _content: 'Hola', _target: 'clients' as const, allClients: picked, _byName: true }

  careFor(LEAVES, HANNAH)
  await owner.call('cancelLiveSessionClientVoucher', _liveSessionId, LEAVES)
  const refused: Record<string, () => Promise<unknown>> = {
    assignMassiveEvents: () => give(picked),
    removeClientCalEvents: () => collaborator.call('removeClientCalEvents', { ...taken, clientsId: picked }),
    addMultiTagsClient: () => collaborator.call('addMultiTagsClient', { ...tagging, _clientList: picked }),
    addMessageToMultipleClients: () => collaborator.call('addMessageToMultipleClients', message),
    createMeeting: () => collaborator.call('createMeeting', session(picked)),
    editMeeting: () => edit(picked, [STAYS]),
    updateRepeatSessions: () =>
      collaborator.call('updateRepeatSessions', {
        _liveSessionId,
        _repeatSession: 'any',
        _participants: picked,
        oldParticipants: [STAYS],
      }),
    createReminder: () => remind(picked),
    editReminder: () => collaborator.call('editReminder', { reminder: { _id, participants: picked } }),
    editRecurrentReminder: () =>
      collaborator.call('editRecurrentReminder', {
        reminderId: _id,
        reminderRepeat: 'any',
        reminderUpdated: { participants: picked },
      }),
    assignClientToCollaborator: () =>
      owner.call('assignClientToCollaborator', {
        _collaborator: HANNAH,
        _profId: HANNAH,
        _clients: [STAYS, 'strangerClient'],
        ...selection,
      }),
  }
  const methodNames = Object.entries(methods).flatMap(([name, method]) => (takesClients(method) ? name : []))
  expect(methodNames.sort(), 'every method that takes the ids of clients').toEqual(
    [...Object.keys(refused), ...UNCHECKED_METHODS].sort(),
  )
  const gone = { places: [1], of: 2 }
  for (const [name, call] of Object.entries(refused))
    await expect(call(), name).rejects.toMatchObject({ refusal: { code: 'notAllYours', gone } })
  expect(db.Clients.count({ tags: 'lluvia' })).toBe(0)
  expect(
    db.CalEvents.count({ 'workout._id': workout, date: { $gt: taken.date }, removed: { $ne: true } }),
  ).toBe(2)

  // If a client has left the session while the user was editing it, the client is left out, without an error.
  await edit(picked, picked)
  expect(db.LiveSessions.findOne(_liveSessionId)!.participants).toEqual([STAYS])
})
