import { afterAll, beforeAll, expect, it } from 'vitest'
import { clientId, COLLABORATORS } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { db, transaction } from '../../store/store'
import { inAMinute, startTeamServer } from '../../testing'
import { runDueWork } from '../../work/dueWork'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const [DIEGO] = COLLABORATORS as [string]
const [ANNA, BEN] = [clientId(5), clientId(6)]
const [first, ...others] = [1, 8, 15].map(day => new Date(Date.UTC(2100, 2, day, 18)))

/** Returns a function that returns the mails and the entries of the history since its last call. */
function newsSince() {
  let [mails, lines] = [db.Outbox.count(), db.ActivityHistory.count()]
  return () => {
    inAMinute(runDueWork)
    const [sent, entries] = [db.Outbox.find().slice(mails), db.ActivityHistory.find().slice(lines)]
    ;[mails, lines] = [mails + sent.length, lines + entries.length]
    return {
      sent: sent.map(({ to, subject }) => `${to}: ${subject}`).sort(),
      history: entries.map(({ type, clientId }) => [type, ...(clientId ? [clientId] : [])].join(' ')),
    }
  }
}

const makeSeries = (title: string, repeatSession: string, participants = [BEN]) =>
  server.owner.call(
    'createMeeting',
    {
      _tagsSelected: 'public',
      _dateForCalEvent: first!,
      _dateTime: first!,
      _liveSessionPayload: {
        title,
        repeatSession,
        duration: 45,
        sessionType: 'face2face',
        public: true,
        categorySession: { _id: sessionTypeId(0) },
        participants,
      },
    },
    others.map(date => ({ date })),
  )

it('sends one mail and stores one history entry for each change of a series', async () => {
  const { owner } = server
  transaction(() => {
    for (const id of [ANNA, BEN]) {
      db.Clients.change(id, ({ subscriptionData }) => (subscriptionData.status = 'activeGuest'))
      for (const { _id } of db.LiveSessions.find({ participants: id })) db.LiveSessions.remove(_id)
    }
  })
  const emailOf = (id: string) => db.Clients.findOne(id)!.personalData.email
  const [anna, ben] = [emailOf(ANNA), emailOf(BEN)]
  const diego = db.Users.findOne(db.Professionals.findOne(DIEGO)!.userId!)!.email
  const news = newsSince()
  expect(news().sent.filter(mail => /sesi|session/i.test(mail))).toEqual([])

  const _liveSessionId = await makeSeries('Yoga', 'yoga', [ANNA, BEN])
  expect(news()).toEqual({
    sent: [anna, ben].map(to => `${to}: Tienes sesiones nuevas`).sort(),
    history: ['create'],
  })
  transaction(() => db.LiveSessions.change(_liveSessionId, draft => void (draft.title = 'Yoga suave')))
  await owner.call('updateRepeatSessions', { _liveSessionId, _repeatSession: 'yoga', profId: DIEGO })
  expect(news()).toEqual({ sent: [`${diego}: Te han asignado 3 sesiones`], history: ['edit'] })
  await owner.call('archiveClient', { clientId: ANNA })
  expect(news()).toEqual({ sent: [`${anna}: Tu reserva se ha cancelado`], history: [`cancel ${ANNA}`] })
  await owner.call('deleteMeeting', _liveSessionId, 'yoga')
  expect(news()).toEqual({ sent: [`${ben}: Tu sesión se ha cancelado`], history: ['delete'] })

  // Nobody gets a mail about a session that is deleted right after it was created. A deleted client gets no mails,
  // either.
  await owner.call('deleteMeeting', await makeSeries('Remo', 'remo'), 'remo')
  expect(news()).toEqual({ sent: [], history: ['create', 'delete'] })
  await makeSeries('Pilates', 'pilates')
  news()
  await owner.call('deleteClient', BEN)
  expect(news()).toEqual({ sent: [], history: [] })
})
