import { z } from 'zod'
import { added, day, done, idOf, list, method, moment, publication, text, type Shape } from './define'
import { localText } from './library'
import { sessionTypeCopy } from './sessionTypes'

const numeric = z.union([z.number(), z.string()])
/** A whole number from 1 on, as it was typed. */
const typedCount = text(4).regex(/^[1-9]\d*$/)

const PERIODS = ['weeks', 'months'] as const
export type Period = (typeof PERIODS)[number]

/** The kind of product that gives a pack to whoever buys it: a plan, or something that is paid once. */
export const GENERATEDBY = ['SUBPLAN', 'ONETIME'] as const
export type GeneratedBy = (typeof GENERATEDBY)[number]

/** Every so many weeks or months the client gets the pack anew. */
const renewalRule = z.object({
  renewEveryNumber: typedCount,
  renewPeriod: z.enum(PERIODS),
  /**
   * Of weeks the weekday, from 0 for Sunday; of months the day, or their last one where they are shorter. What comes
   * with a plan has none: it is renewed on the days of the payments.
   */
  renewOn: text(2).regex(/^\d+$/).optional(),
  /** Both or none: without them, for two years. */
  renewForNumber: typedCount.optional(),
  renewForPeriod: z.enum(PERIODS).optional(),
})
export type RenewalRule = Shape<typeof renewalRule>

const usedSession = z.looseObject({
  id: z.string(),
  /** Midnight in Greenwich of its day. */
  sessionDate: moment,
  comment: z.string().optional(),
  /** Who has given it. */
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
  /** Sessions that came back from a pack that it renews: it pays for so many more, and is renewed without them. */
  returnedSessions: z.number().optional(),
  /** The types of sessions that it pays for; without any, all. */
  categorySession: z
    .array(z.looseObject({ _id: z.string(), name: localText.optional(), color: z.string().optional() }))
    .optional(),
  /** Present as long as it will be renewed. */
  renew: renewalRule.optional(),
  /** The renewal that it belongs to. */
  renewalId: z.string().optional(),
  /** From when on none is there any more that renews it; without it, they go on for good. */
  renewsUntil: moment.optional(),
  /** It is not there yet, but will be from then on. */
  comesAt: moment.optional(),
  /** The chosen day, or the moment that follows from the days or the renewal. */
  expirationDate: z.union([moment, z.string()]).optional(),
  expirationDays: numeric.optional(),
  /** It is paid, and its days count from the beginning of the service. */
  waits: z.boolean().optional(),
  /** The first day on which it is worth nothing any more, and its beginning where the client is. */
  endDay: day.optional(),
  endsAt: moment.optional(),
  /** Of one that renews another: when that one had come. What was not paid since then is paid by this one. */
  renewsSince: moment.optional(),
  /** The money went back, and with it what was not used. */
  isPaidBack: z.boolean().optional(),
  /** Unless it was given by hand. */
  generatedBy: z.enum(GENERATEDBY).optional(),
  /** The product that has given it. */
  sessionVoucherId: z.string().optional(),
  /** With which it was paid. */
  invoice: z.string().optional(),
  redeemDates: z.array(usedSession).optional(),
  goToHistory: z.boolean().optional(),
  visibleToClients: z.boolean().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})
export type SessionVoucher = Shape<typeof sessionVoucher>

/** What people compose: for a client, or for everybody who buys a product. It renews, ends, or neither. */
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
  /** `start` is what the form began with; `updateAll` is for all later renewals, too. */
  updateVoucher: method(
    'accessPlanAndProducts',
    [
      z.object({
        clientId,
        idVoucher: voucherId,
        newVoucher: voucherContent,
        start: added(voucherContent.partial()),
        updateAll: z.boolean(),
      }),
    ],
    done,
  ),
  /** Uses a session in the name of a team member; the last says whether the client is told. */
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
  /** Corrects what is written of a used session, or gives the session back. */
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
  /** The last argument is the last day that the edit began with, if there was one. */
  updateVoucherExpirationDate: method(
    'accessPlanAndProducts',
    [clientId, voucherId, day, added(day.optional())],
    done,
  ),
  /** Passes it to the history (true), or brings it back. */
  updateVoucherSendHistory: method('accessPlanAndProducts', [clientId, voucherId, z.boolean()], done),
  removeSessionVoucherToClient: method('accessPlanAndProducts', [ofVoucher], done),
  /** Ends the renewals of these, and removes them. */
  removeVoucherTasks: method(
    'accessPlanAndProducts',
    [z.object({ clientId, voucherList: list(voucherId, 100) })],
    done,
  ),
}

export const publications = {
  /** The names of the products that have given a client packs. */
  productsOfVouchers: publication('client', [], ['SubscriptionPlans', 'Addons']),
}
