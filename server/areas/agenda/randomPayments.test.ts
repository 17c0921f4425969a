/**
 * Takes random steps with sessions, vouchers and plans. After each step, compares the stored payments with the expected
 * ones, which this test computes in a simpler way. The number in a test's title determines the steps, so that a failure
 * can be repeated.
 */
import { afterAll, expect, it } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import type { LiveSession } from '@/both/contract/liveSessions'
import { isOfType, usedOf } from '@/both/sessionVouchers'
import { createRandom } from '@/both/testing'
import { CLIENT, PROFESSIONAL } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { addPlan, at, buy, dataOf } from '../../testingPlans'
import { now, setNow } from '../../time/clock'
import { afterRefund } from '../vouchers'
import { vouchersForSessions } from './vouchersForSessions'
import { sessionsAwaitingVoucher } from './payWithVouchers'
import { findUnpaidSessions } from './unpaid'

const { owner, client, stop } = await startTeamServer()
afterAll(stop)
afterAll(() => setNow(null))

const HOUR = 3_600_000
const DAY = 24 * HOUR
/** How long before a session clients can still cancel for free. In ms. */
const NOTICE = 12 * HOUR

const voucherOffer = (sessions: string): Automation => ({
  ...({ type: 'sessionsBonus', name: `${sessions} sesiones`, generatedBy: 'SUBPLAN' } as const),
  sessions,
  renew: { renewEveryNumber: '1', renewPeriod: 'months' },
})
const PLANS = [
  { automations: [voucherOffer('3')] },
  { automations: [voucherOffer('6')] },
  { automations: [] },
  { frecuency: '3', automations: [voucherOffer('2')] },
].map(addPlan)

/** The expected state of the client's place in a session. */
interface ExpectedPlace {
  date: number
  takesVouchers: boolean
  isOff?: boolean
  isIn: boolean
  /** Whether the client takes part and has to pay with a voucher. */
  owes: boolean
  /** Whether the client has canceled too late. The place then stays paid. */
  isSpent?: boolean
  isByTeam?: boolean
  /** When the team last added the client, or moved the session. */
  putAt?: number
  before?: Partial<ExpectedPlace>
}

const bookingIn = ({ participantsLog = [] }: LiveSession) =>
  participantsLog.find(({ clientId }) => clientId === CLIENT)
const vouchers = () => dataOf(CLIENT).sessionVouchers ?? []

function reset() {
  setNow(new Date('2027-01-10T10:00:00Z'))
  transaction(() => {
    for (const table of [db.LiveSessions, db.VoucherRenewals, db.DueWork] as const)
      for (const { _id } of table.find()) table.remove(_id)
    db.Clients.change(CLIENT, draft => {
      draft.subscriptionData = { professionalId: PROFESSIONAL, status: 'activeGuest', plan_name: 'Invitado' }
    })
    db.Professionals.change(PROFESSIONAL, professional => {
      professional.bookingPreferences = { limitTimeToCancel: true, minutesLimitCancel: NOTICE / 60_000 }
    })
  })
}

it.each(Array.from({ length: 40 }, (_, seed) => seed))(
  'charges each place once, and pays with the vouchers that were announced (random steps, seed %i)',
  async seed => {
    reset()
    const roll = createRandom(seed)
    const pick = <T>(things: readonly T[]) => things[roll(things.length)]!
    const expectedPlaces = new Map<string, ExpectedPlace>()
    const steps: string[] = []
    const openPlaces = () => [...expectedPlaces].filter(([, { isOff }]) => !isOff)

    const isLate = ({ date, putAt = 0 }: ExpectedPlace) => +now() > date - NOTICE && putAt <= date - NOTICE
    const hasPaid = (id: string) => !!bookingIn(db.LiveSessions.findOne(id)!)?.voucherId
    const addClient = (place: ExpectedPlace, isByTeam: boolean) =>
      Object.assign(place, {
        isIn: true,
        owes: place.takesVouchers || !!place.isSpent,
        isByTeam,
        putAt: isByTeam ? +now() : undefined,
      })

    const actions = {
      async add(days = roll(40) / 2 + 0.25, takesVouchers = roll(5) > 0, isIn = roll(2) > 0, type = roll(2)) {
        const date = new Date(+now() + days * DAY)
        const id = await owner.call('createMeeting', {
          _tagsSelected: 'public',
          _dateForCalEvent: date,
          _dateTime: date,
          _liveSessionPayload: {
            title: 'Técnica',
            duration: 60,
            sessionType: 'face2face',
            public: true,
            useVoucher: takesVouchers,
            participants: isIn ? [CLIENT] : [],
            categorySession: { _id: sessionTypeId(type) },
          },
        })
        const place: ExpectedPlace = { date: +date, takesVouchers, isIn: false, owes: false }
        expectedPlaces.set(id, isIn ? addClient(place, true) : place)
      },
      /** Adds many sessions at once, and checks that `clientsWithoutVoucher` has predicted how many stay unpaid. */
      async addMany() {
        const [type, every] = [roll(2), 1 + roll(5)]
        const days = Array.from({ length: 8 }, (_, each) => 0.8 + each * every)
        const [date, ...dates] = days.map(day => new Date(+now() + day * DAY))
        const about = { participants: [CLIENT], categorySession: { _id: sessionTypeId(type) } }
        const announced = await owner.call('clientsWithoutVoucher', { ...about, date: date!, dates })
        const before = findUnpaidSessions(CLIENT).length
        for (const day of days) await actions.add(day, true, true, type)
        const left = announced.count ? announced.left[0]! : days.length
        expect(findUnpaidSessions(CLIENT).length - before, steps.join('\n')).toBe(days.length - left)
      },
      async put() {
        const [id, place] = pick(openPlaces())
        await owner.call('addLiveSessionClient', id, CLIENT)
        if (!place.isIn) addClient(place, true)
      },
      async choose(
        [id, place] = pick(openPlaces()),
        voucher = vouchers().length ? pick(vouchers()) : undefined,
      ) {
        const how = { liveSessionId: id, clientId: CLIENT, selectedVoucher: voucher?.id }
        const code = await codeOf(client.call('addNewParticipantLiveSession', how))
        // The error `nextVoucherFull` is only correct if other bookings use up all sessions of the next voucher.
        const payable =
          voucher && sessionsAwaitingVoucher(CLIENT).filter(session => isOfType(voucher, session))
        if (code === 'nextVoucherFull')
          expect(payable!.length, steps.join('\n')).toBeGreaterThanOrEqual(Number(voucher!.sessions))
        if (code === 'done' && !place.isIn) addClient(place, false)
      },
      async chooseAhead() {
        const voucher = pick(vouchers().filter(({ renew, categorySession }) => renew && categorySession))
        const type = [0, 1].find(each => sessionTypeId(each) === voucher.categorySession![0]!._id)
        await actions.add(31 + roll(9), true, false, type)
        await actions.choose([...expectedPlaces].at(-1), voucher)
      },
      async giveUp() {
        const [id, place] = pick(openPlaces())
        const isPaid = hasPaid(id)
        await client.call('removeParticipantLiveSession', id, CLIENT, false, false)
        if (!place.isIn) return
        const isSpent = place.isSpent || (isPaid && isLate(place))
        Object.assign(place, { before: { ...place }, isIn: false, owes: false, isSpent })
      },
      async takeOut() {
        const [id, place] = pick(openPlaces())
        if (!place.isIn) return
        const payer = bookingIn(db.LiveSessions.findOne(id)!)?.voucherId
        await owner.call('cancelLiveSessionClientVoucher', id, CLIENT)
        const isSpent = place.isSpent && place.isByTeam
        Object.assign(place, { before: { ...place }, isIn: false, owes: false, isSpent })
        if (roll(2)) return
        await owner.call('addLiveSessionClient', id, CLIENT, 'undo')
        Object.assign(place, place.before)
        // A refunded voucher does not pay again, so the place is paid like a new one.
        if (vouchers().find(voucher => voucher.id === payer)?.isPaidBack) place.owes = place.takesVouchers
      },
      async move() {
        const [id, place] = pick(openPlaces())
        const date = new Date(+now() + (roll(60) / 4 - 4.9) * DAY)
        await owner.call('editMeetingDate', { _liveSessionId: id, _dateTime: date })
        Object.assign(place, { date: +date, putAt: +now() })
      },
      async close() {
        await owner.call('editMeeting', { _liveSessionId: pick(openPlaces())[0], _sessionIsPublic: !roll(3) })
      },
      async tick() {
        const [id, place] = pick(openPlaces())
        const [takesVouchers, isPaid] = [!!roll(2), hasPaid(id)]
        await owner.call('editMeeting', { _liveSessionId: id, _useVoucher: takesVouchers })
        if (takesVouchers !== place.takesVouchers)
          Object.assign(place, { takesVouchers, owes: takesVouchers ? place.isIn : isPaid })
      },
      async copy() {
        const [id, { takesVouchers, isIn }] = pick(openPlaces())
        const date = new Date(+now() + (1 + roll(20)) * DAY)
        const how = { _liveSessionId: id, _dateTime: date, duplicate: true }
        const { _id } = await owner.call('editMeetingDate', how)
        const place: ExpectedPlace = { date: +date, takesVouchers, isIn: false, owes: false }
        expectedPlaces.set(_id, isIn ? addClient(place, true) : place)
      },
      async callOff() {
        const [id, place] = pick(openPlaces())
        if (place.date <= +now()) return
        await owner.call('deleteMeeting', id)
        Object.assign(place, { isOff: true, isIn: false, owes: false, isSpent: false })
      },
      async forgive() {
        const voucher = pick(vouchers().filter(({ redeemDates }) => redeemDates?.length))
        const { id: redeemId } = pick(voucher.redeemDates!)
        const [id] = [...expectedPlaces.keys()].filter(
          key => bookingIn(db.LiveSessions.findOne(key)!)?.redeemId === redeemId,
        )
        const how = { voucherId: voucher.id, redeemId, change: 'return' } as const
        await owner.call('editRedeemSessionVoucherToClient', CLIENT, how)
        Object.assign(expectedPlaces.get(id!)!, { owes: false, isSpent: false })
      },
      async refund() {
        const { invoice } = pick(vouchers().filter(({ invoice, isPaidBack }) => invoice && !isPaidBack))
        const lost = vouchers().filter(voucher => voucher.invoice === invoice && !voucher.isPaidBack)
        const paidBy = (id: string) => {
          const { voucherId, lateVoucherId } = bookingIn(db.LiveSessions.findOne(id)!) ?? {}
          return lost.some(voucher => voucher.id === (voucherId ?? lateVoucherId))
        }
        const concerned = [...expectedPlaces].filter(([id, { date }]) => date > +now() && paidBy(id))
        transaction(() => afterRefund(dataOf(CLIENT).stripeCustomer!, invoice!))
        for (const [, place] of concerned)
          Object.assign(place, { owes: place.isIn && place.takesVouchers, isSpent: false })
      },
      async hide() {
        await owner.call('updateVoucherSendHistory', CLIENT, pick(vouchers()).id, true)
      },
      async give() {
        const content = { name: 'A mano', sessions: String(1 + roll(3)) }
        await owner.call('addSessionVoucherToClient', CLIENT, {
          ...content,
          ...(roll(2) && { expirationDays: String(2 + roll(20)) }),
        })
      },
      async giveMonthly() {
        const renew = { renewEveryNumber: '1', renewPeriod: 'months' } as const
        const { _id, name } = db.SessionTypes.findOne(sessionTypeId(roll(2)))!
        const categorySession = [{ _id, name }]
        const content = { name: 'Al mes', sessions: '2', renew, categorySession }
        await owner.call('addSessionVoucherToClient', CLIENT, content)
      },
      subscribe: async () => void buy(CLIENT, pick(PLANS)),
      change: () => owner.call('stripeChangeToOtherSub', CLIENT, null, pick(PLANS)),
      cancel: () =>
        owner.call('stripeCancelSubscription', dataOf(CLIENT).stripeSubscription!, null, 'Cliente'),
      begin: () => owner.call('stripeInitiateService', CLIENT, null),
      pass: async () => at(new Date(+now() + (1 + roll(40)) * 6 * HOUR).toISOString()),
    }

    /** Compares the stored payments with the expected ones. */
    function compare() {
      const uses: string[] = []
      for (const [id, place] of expectedPlaces) {
        const session = db.LiveSessions.findOne(id)!
        const { voucherId, lateVoucherId, redeemId, awaitsVoucher } = bookingIn(session) ?? {}
        if (voucherId ?? lateVoucherId) uses.push(redeemId!)
        const isIn = !session.removed && session.participants!.includes(CLIENT)
        const state = isIn ? (voucherId || awaitsVoucher ? 'pays' : 'free') : lateVoucherId ? 'spent' : 'out'
        const wanted = place.isIn ? (place.owes ? 'pays' : 'free') : place.isSpent ? 'spent' : 'out'
        expect(`${id} ${state}`, steps.join('\n')).toBe(`${id} ${wanted}`)
      }
      const known = vouchers().flatMap(({ redeemDates = [] }) => redeemDates.map(({ id }) => id))
      expect(known.toSorted(), steps.join('\n')).toEqual(uses.toSorted())
      expect(vouchers().map(usedOf), steps.join('\n')).toEqual(
        vouchers().map(({ redeemDates = [] }) => redeemDates.length),
      )
      expect(vouchers().filter(({ sessions }) => !['1', '2', '3', '6'].includes(String(sessions)))).toEqual(
        [],
      )
    }

    await actions.subscribe()
    await actions.begin()
    await actions.add()
    const names = Object.keys(actions) as (keyof typeof actions)[]
    for (let step = 0; step < 40; step++) {
      const name = pick(names)
      const moment = now().toISOString().slice(0, 16)
      try {
        await actions[name]()
      } catch (error) {
        if (error instanceof Error && error.name === 'AssertionError') throw error
        continue
      }
      steps.push(`${moment} ${name}`)
      compare()
    }

    const waiting = sessionsAwaitingVoucher(CLIENT)
    const payers = vouchersForSessions(CLIENT, waiting)
    const ahead = waiting.filter(({ date }) => date > now())
    for (let hours = 0; hours < 140 * 24; hours += 6) at(new Date(+now() + 6 * HOUR).toISOString())
    const paidBy = ({ _id }: LiveSession) => {
      const { voucherId } = bookingIn(db.LiveSessions.findOne(_id)!)!
      return vouchers().find(({ id }) => id === voucherId)?.name
    }
    expect(ahead.map(paidBy), steps.join('\n')).toEqual(ahead.map(session => payers.get(session)?.name))
  },
)
