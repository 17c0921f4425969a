/**
 * Takes random steps with a session and its waiting list. When a place becomes free, each waiting client must get
 * exactly one mail. The number in a test's title determines the steps, so that a failure can be repeated.
 */
import { afterAll, expect, it } from 'vitest'
import { createRandom } from '@/both/testing'
import { clientId, PROFESSIONAL } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { db, transaction } from '../../store/store'
import { codeOf, insertTags, startTeamServer } from '../../testing'
import { at } from '../../testingPlans'
import { now, setNow } from '../../time/clock'
import { findDueTime } from '../../work/dueWork'
import { createAccount } from '../accounts/accounts'
import { confirmAddress } from '../accounts/emailConfirmation'

const { owner, connectAs, stop } = await startTeamServer()
afterAll(stop)
afterAll(() => setNow(null))

const MINUTE = 60_000
/** How long before the session clients can still book. In ms. */
const NOTICE = 60 * MINUTE
const LETTER = { subject: 'Hay una plaza libre' }
const VIP = 'VIP'
insertTags(PROFESSIONAL, VIP)

const clients = await Promise.all(
  [20, 21, 22].map(async index => {
    const [_id, email] = [clientId(index), `waits${index}@example.com`]
    const userId = transaction(() => confirmAddress(createAccount(email, undefined, 'client')))
    return { _id, email, userId, ...(await connectAs(email)) }
  }),
)
type Person = (typeof clients)[number]

function reset() {
  at('2027-01-10T10:00:00Z')
  transaction(() => {
    for (const table of [db.LiveSessions, db.DueWork, db.Outbox] as const)
      for (const { _id } of table.find()) table.remove(_id)
    for (const { _id, email, userId } of clients)
      db.Clients.change(_id, draft => {
        draft.personalData.email = email
        Object.assign(draft, { userId, tags: [] })
        draft.subscriptionData = { professionalId: PROFESSIONAL, status: 'activeGuest' }
      })
    db.Professionals.change(PROFESSIONAL, professional => {
      professional.bookingPreferences = { limitTimeToSchedule: true, minutesLimitSchedule: NOTICE / MINUTE }
    })
  })
}

it.each(Array.from({ length: 60 }, (_, seed) => seed))(
  'mails each waiting client once when there is a free place (random steps, seed %i)',
  async seed => {
    reset()
    const roll = createRandom(seed)
    const pick = <T>(things: readonly T[]) => things[roll(things.length)]!
    const steps: string[] = []
    const date = new Date('2027-01-12T10:00:00Z')
    const _liveSessionId = await owner.call('createMeeting', {
      _tagsSelected: 'public',
      _dateForCalEvent: date,
      _dateTime: date,
      _liveSessionPayload: {
        title: 'Técnica',
        duration: 60,
        sessionType: 'face2face',
        public: true,
        limit: 1,
        categorySession: { _id: sessionTypeId(0) },
      },
    })
    const stored = () => db.LiveSessions.findOne(_liveSessionId)!
    const waiting = () => clients.filter(({ userId }) => stored().clientsQueue?.includes(userId))
    const findsPlace = ({ _id }: Person) => {
      const { limit, participants, date, public: isPublic, tags } = stored()
      const { tags: own, subscriptionData } = db.Clients.findOne(_id)!
      const isMeant = !subscriptionData.archived && (tags === 'public' || own!.includes(VIP))
      const isOpen = isPublic && +date - NOTICE > +now()
      return isMeant && isOpen && (!limit || participants!.length < Number(limit))
    }

    const edit = (fields: object) => owner.call('editMeeting', { _liveSessionId, ...fields })
    const actions = {
      book: ({ call, _id }: Person) =>
        call('addNewParticipantLiveSession', { liveSessionId: _liveSessionId, clientId: _id }),
      giveUp: ({ call, _id }: Person) =>
        call('removeParticipantLiveSession', _liveSessionId, _id, false, false),
      wait: ({ call }: Person) => call('addClientToLiveSessionQueue', _liveSessionId),
      waitNoMore: ({ call }: Person) => call('removeClientOfLiveSessionQueue', _liveSessionId),
      limit: () => edit({ _sessionLimit: 1 + roll(2) }),
      close: () => edit({ _sessionIsPublic: roll(3) > 0 }),
      choose: () => edit({ _tagsSelected: roll(3) ? 'public' : [VIP] }),
      move: () => edit({ _dateTime: new Date(+now() + pick([50, 3000, 4000]) * MINUTE) }),
      tag: async ({ _id }: Person) =>
        transaction(() => db.Clients.change(_id, draft => void (draft.tags = roll(2) ? [VIP] : []))),
      archive: ({ _id }: Person) => owner.call('archiveClient', { clientId: _id }),
      reactivate: ({ _id }: Person) => owner.call('reactivateClient', _id),
    }
    const often = ['book', 'book', 'giveUp', 'giveUp', 'wait', 'wait', 'wait', 'wait', 'reactivate'] as const
    const names = [...often, ...(Object.keys(actions) as (keyof typeof actions)[])]

    /** The clients who have got a mail about the present free place. */
    const informed = new Set<Person>()
    function pass(seconds: number) {
      const mailsBefore = db.Outbox.count(LETTER)
      at(new Date(+now() + seconds * 1000).toISOString())
      for (const { to } of db.Outbox.find(LETTER).slice(mailsBefore)) {
        const person = clients.find(({ email }) => email === to)!
        steps.push(`${clients.indexOf(person)} is told`)
        const isNews = waiting().includes(person) && findsPlace(person) && !informed.has(person)
        expect(isNews, steps.join('\n')).toBe(true)
        informed.add(person)
      }
      if (findDueTime('changedSession', _liveSessionId)) return
      for (const person of waiting()) {
        if (findsPlace(person)) expect(informed.has(person), steps.join('\n')).toBe(true)
        else informed.delete(person)
      }
    }

    for (let step = 0; step < 40; step++) {
      const [name, person, before] = [pick(names), pick(clients), waiting()]
      if ((await codeOf(actions[name](person))) === 'done')
        steps.push(`${now().toISOString().slice(11, 19)} ${name} ${clients.indexOf(person)}`)
      for (const each of waiting()) if (!before.includes(each)) informed.delete(each)
      if (!roll(3)) pass(pick([5, 5, 40]))
    }
    pass(60)
  },
)
