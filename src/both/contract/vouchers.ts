/**
 * Vouchers, with which clients pay for sessions. A voucher has a number of sessions. Trainers give them to clients, or
 * sell them as part of a plan or an add-on. The rules are in `src/both/sessionVouchers.ts`.
 */
import { z } from 'zod'
import { addedLater, day, done, idOf, list, method, moment, publication, text, type Shape } from './define'
import { localText } from './library'
import { sessionTypeCopy } from './sessionTypes'

const numeric = z.union([z.number(), z.string()])
/** A whole number from 1 on, as typed. */
const typedCount = text(4).regex(/^[1-9]\d*$/)

const PERIODS = ['weeks', 'months'] as const
export type Period = (typeof PERIODS)[number]

/** The kind of product that includes a voucher: a plan, or an add-on, which is paid once. */
export const GENERATEDBY = ['SUBPLAN', 'ONETIME'] as const
export type GeneratedBy = (typeof GENERATEDBY)[number]

/** A rule for renewals: the client gets a new voucher every `renewEveryNumber` weeks or months. */
const renewalRule = z.object({
  renewEveryNumber: typedCount,
  renewPeriod: z.enum(PERIODS),
  /**
   * The day of the renewal. For weeks: the weekday, 0 for Sunday. For months: the day of the month, or the last day of
   * a shorter month. Missing for vouchers of a plan, which are renewed with the payments.
   */
  renewOn: text(2).regex(/^\d+$/).optional(),
  /** The total time for which the voucher is renewed, in weeks or months. Both fields or none. Default: two years. */
  renewForNumber: typedCount.optional(),
  renewForPeriod: z.enum(PERIODS).optional(),
})
export type RenewalRule = Shape<typeof renewalRule>

const usedSession = z.looseObject({
  id: z.string(),
  /** The day of the session, as midnight in UTC. */
  sessionDate: moment,
  comment: z.string().optional(),
  /** The professional id of the person who led the session. */
  professionalId: z.string(),
  profName: z.string(),
  categorySession: sessionTypeCopy.optional(),
  /** Whether a team member has used the session by hand. */
  isByHand: z.boolean().optional(),
})
export type UsedSession = Shape<typeof usedSession>

export const sessionVoucher = z.looseObject({
  id: z.string(),
  name: z.string().optional(),
  sessions: numeric,
  consumedSessions: numeric.optional(),
  /**
   * The number of canceled sessions that were returned to this voucher, because the voucher that had paid for them has
   * expired. The client can use them in addition to `sessions`. The next renewal does not include them.
   */
  returnedSessions: z.number().optional(),
  /** The types of sessions for which the voucher pays. Missing: all types. */
  categorySession: z
    .array(z.looseObject({ _id: z.string(), name: localText.optional(), color: z.string().optional() }))
    .optional(),
  /** The rule by which the voucher is renewed. Missing if the voucher will not be renewed. */
  renew: renewalRule.optional(),
  /** A voucher and all its renewals have the same `renewalId`. */
  renewalId: z.string().optional(),
  /** When the renewals end: from this time on, no renewed voucher is valid. Missing if the renewals do not end. */
  renewsUntil: moment.optional(),
  /** For a future voucher: when the client gets it. */
  comesAt: moment.optional(),
  /** When the voucher expires. Chosen by the user, or calculated from `expirationDays` or from the renewal. */
  expirationDate: z.union([moment, z.string()]).optional(),
  expirationDays: numeric.optional(),
  /**
   * Whether the voucher is paid, but the service has not started yet. `expirationDays` are counted from the start of
   * the service.
   */
  waits: z.boolean().optional(),
  /** The first day on which the voucher is no longer valid. */
  endDay: day.optional(),
  /** The beginning of `endDay` in the client's time zone. */
  endsAt: moment.optional(),
  /**
   * For a renewed voucher: when the client got the previous voucher. The renewed voucher also pays for unpaid sessions
   * since that time.
   */
  renewsSince: moment.optional(),
  /**
   * For the first voucher of a plan: when the payment was due. If the client has paid late, the voucher also pays for
   * unpaid sessions that were held between this time and `createdAt`.
   */
  dueAt: moment.optional(),
  /** Whether the money was refunded. The remaining sessions are lost then. */
  isPaidBack: z.boolean().optional(),
  /** The kind of product that included the voucher. Missing if a professional has given the voucher to the client. */
  generatedBy: z.enum(GENERATEDBY).optional(),
  /** The id of the product that included the voucher. */
  sessionVoucherId: z.string().optional(),
  /** The id of the invoice with which the voucher was paid. */
  invoice: z.string().optional(),
  redeemDates: z.array(usedSession).optional(),
  goToHistory: z.boolean().optional(),
  visibleToClients: z.boolean().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})
export type SessionVoucher = Shape<typeof sessionVoucher>

/**
 * The fields of a voucher that a professional can set. A voucher can have a renewal (`renew`) or an expiry, but not
 * both.
 */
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
  /**
   * `start` is the voucher as it was when the user opened the form. With `updateAll`, later renewals of the voucher are
   * changed, too.
   */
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
  /**
   * Marks a session of the voucher as used. `professionalId` is the team member who led the session. The last argument
   * is true if the client gets a mail.
   */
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
  /** Edits a used session, or returns it to the voucher. */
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
  /**
   * Changes when a voucher expires. The third argument is the first day on which the voucher is no longer valid. The
   * last argument is this day before the edit.
   */
  updateVoucherExpirationDate: method(
    'accessPlanAndProducts',
    [clientId, voucherId, day, addedLater(day.optional())],
    done,
  ),
  /** Moves a voucher to the history (true), or back (false). */
  updateVoucherSendHistory: method('accessPlanAndProducts', [clientId, voucherId, z.boolean()], done),
  removeSessionVoucherToClient: method('accessPlanAndProducts', [ofVoucher], done),
  /** Deletes vouchers, and ends their renewals. */
  removeVoucherTasks: method(
    'accessPlanAndProducts',
    [z.object({ clientId, voucherList: list(voucherId, 100) })],
    done,
  ),
}

export const publications = {
  /** The names of the products with which the client has bought vouchers. */
  productsOfVouchers: publication('client', [], ['SubscriptionPlans', 'Addons']),
}
