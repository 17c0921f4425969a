import { z } from 'zod'
import { addedLater, day, done, idOf, list, method, moment, publication, text, type Shape } from './define'
import { localText } from './library'
import { sessionTypeCopy } from './sessionTypes'

const numeric = z.union([z.number(), z.string()])
/** A whole number from 1 on, as typed. */
const typedCount = text(4).regex(/^[1-9]\d*$/)

const PERIODS = ['weeks', 'months'] as const
export type Period = (typeof PERIODS)[number]

/** The kind of product that includes a pack: a plan, or a product that is paid once. */
export const GENERATEDBY = ['SUBPLAN', 'ONETIME'] as const
export type GeneratedBy = (typeof GENERATEDBY)[number]

/** The client gets a new pack every so many weeks or months. */
const renewalRule = z.object({
  renewEveryNumber: typedCount,
  renewPeriod: z.enum(PERIODS),
  /**
   * For weeks: the weekday, 0 for Sunday. For months: the day, or the last day of shorter months. Packs of a plan have
   * none, because they are renewed with the payments.
   */
  renewOn: text(2).regex(/^\d+$/).optional(),
  /** How long the pack is renewed. Both fields or none. Default: two years. */
  renewForNumber: typedCount.optional(),
  renewForPeriod: z.enum(PERIODS).optional(),
})
export type RenewalRule = Shape<typeof renewalRule>

const usedSession = z.looseObject({
  id: z.string(),
  /** Midnight of the day in UTC. */
  sessionDate: moment,
  comment: z.string().optional(),
  /** The professional id of the person who led the session. */
  professionalId: z.string(),
  profName: z.string(),
  categorySession: sessionTypeCopy.optional(),
})
export type UsedSession = Shape<typeof usedSession>

export const sessionVoucher = z.looseObject({
  id: z.string(),
  name: z.string().optional(),
  sessions: numeric,
  consumedSessions: numeric.optional(),
  /** Sessions that came back from the former pack. This pack has so many more sessions, but the next one does not. */
  returnedSessions: z.number().optional(),
  /** The types of sessions for which the pack pays. Missing: all types. */
  categorySession: z
    .array(z.looseObject({ _id: z.string(), name: localText.optional(), color: z.string().optional() }))
    .optional(),
  /** Missing if the pack will not be renewed any more. */
  renew: renewalRule.optional(),
  /** The id of the renewal that has created the pack. */
  renewalId: z.string().optional(),
  /** From this moment on, no renewed pack is valid. Missing: the renewals do not end. */
  renewsUntil: moment.optional(),
  /** For a future pack: when the client gets it. */
  comesAt: moment.optional(),
  /** The chosen day, or a moment that was calculated from `expirationDays` or from the renewal. */
  expirationDate: z.union([moment, z.string()]).optional(),
  expirationDays: numeric.optional(),
  /** The pack is paid, but its days only count from the start of the service. */
  waits: z.boolean().optional(),
  /** The first day on which the pack is invalid, and the beginning of that day in the client's time zone. */
  endDay: day.optional(),
  endsAt: moment.optional(),
  /** For a renewed pack: when the client got the pack before it. Unpaid sessions since then are paid with this pack. */
  renewsSince: moment.optional(),
  /** The money was refunded, so that the remaining sessions are lost. */
  isPaidBack: z.boolean().optional(),
  /** Missing if a professional has given the pack by hand. */
  generatedBy: z.enum(GENERATEDBY).optional(),
  /** The id of the product that included the pack. */
  sessionVoucherId: z.string().optional(),
  /** The id of the invoice with which the pack was paid. */
  invoice: z.string().optional(),
  redeemDates: z.array(usedSession).optional(),
  goToHistory: z.boolean().optional(),
  visibleToClients: z.boolean().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})
export type SessionVoucher = Shape<typeof sessionVoucher>

/** The content of a pack, for one client or for all buyers of a product. It is renewed, or ends, or neither. */
export const voucherContent = z.object({
  name: text(200),
  sessions: typedCount,
  categorySession: list(sessionTypeCopy.extend({ _id: idOf('SessionTypes') }), 200).optional(),
  renew: renewalRule.optional(),
  expirationDate: day.optional(),
  expirationDays: typedCount.optional(),
})
export type VoucherContent = Shape<typeof voucherContent>

const clientId = idOf('Clients')
const voucherId = text(64)
const ofVoucher = z.object({ clientId, voucherId })
const aboutSession = { comment: text(2000), categorySession: idOf('SessionTypes').optional() }

export const methods = {
  addSessionVoucherToClient: method('accessPlanAndProducts', [clientId, voucherContent], sessionVoucher),
  /** `start` is the pack when the form was opened. `updateAll` also changes all later renewals. */
  updateVoucher: method(
    'accessPlanAndProducts',
    [
      z.object({
        clientId,
        idVoucher: voucherId,
        newVoucher: voucherContent,
        start: addedLater(voucherContent.partial()),
        updateAll: z.boolean(),
      }),
    ],
    done,
  ),
  /** Uses a session in the name of a team member. The last argument: whether the client gets a mail. */
  redeemSessionVoucherToClient: method(
    ['accessPlanAndProducts', 'accessSessions'],
    [
      clientId,
      z.object({
        voucherId,
        sessionDate: day,
        professionalId: idOf('Professionals').optional(),
        ...aboutSession,
      }),
      z.boolean(),
    ],
    done,
  ),
  /** Edits a used session, or returns it to the pack. */
  editRedeemSessionVoucherToClient: method(
    'accessPlanAndProducts',
    [
      clientId,
      z.object({
        voucherId,
        redeemId: text(64),
        change: z.union([z.object(aboutSession), z.literal('return')]),
        start: z.object(aboutSession).optional(),
      }),
    ],
    done,
  ),
  /** The third argument is the first day on which the pack is invalid. The last one is this day before the edit. */
  updateVoucherExpirationDate: method(
    'accessPlanAndProducts',
    [clientId, voucherId, day, addedLater(day.optional())],
    done,
  ),
  /** true: moves the pack to the history. false: moves it back. */
  updateVoucherSendHistory: method('accessPlanAndProducts', [clientId, voucherId, z.boolean()], done),
  removeSessionVoucherToClient: method('accessPlanAndProducts', [ofVoucher], done),
  /** Deletes packs, and ends their renewals. */
  removeVoucherTasks: method(
    'accessPlanAndProducts',
    [z.object({ clientId, voucherList: list(voucherId, 100) })],
    done,
  ),
}

export const publications = {
  /** The names of the products from which the client has packs. */
  productsOfVouchers: publication('client', [], ['SubscriptionPlans', 'Addons']),
}
