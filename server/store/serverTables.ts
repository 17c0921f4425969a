/**
 * The types of documents that only the server uses, and the list of their collections (`serverTables`). Types whose
 * names begin with `Card` belong to the simulated card provider.
 */
import type { CollectionName } from '@/both/collectionNames'
import type { Course, Lesson } from '@/both/contract/academy'
import type { Client } from '@/both/contract/clients'
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import type { ItemToValidate } from '@/both/contract/library'
import type { Meal } from '@/both/contract/nutritionPlans'
import type { Coupon } from '@/both/contract/products'
import type { RenewalRule, SessionVoucher, VoucherContent } from '@/both/contract/vouchers'

/** The result of a call, stored in case the page repeats the call. See `connection/answers.ts`. */
export interface StoredAnswer {
  _id: string
  at: Date
  result: unknown
}

/** The user who made a request, and the id of the user's team. Both are undefined for visitors. */
export interface Requester {
  userId?: string
  teamId?: string
}

export interface DueWork<P = unknown> {
  _id: string
  kind: string
  /** The user whose request planned the work. Missing if the server planned it by itself. */
  askedBy?: Requester
  at: Date
  /** The time of the next attempt. Equal to `at`, unless the work has failed. */
  tryAt: Date
  failures: number
  /** Counts up, so that work with the same time is done in the order in which it was planned. */
  order?: number
  payload: P
}

export interface Mail {
  _id: string
  /** The business that sends the mail. Missing if the platform sends it. */
  from?: string
  to: string
  subject: string
  html: string
  text: string
  sentAt: Date
}

/**
 * The meals of a client's nutrition plan. Stored separately from the client's document, because many screens load that
 * document and show no meals.
 */
export interface MealsOfPlan {
  _id: string
  clientId: string
  planId: string
  meals: readonly Meal[]
}

/** A course of the platform, which belongs to no team. */
export interface AcademyCourse extends Omit<Course, 'sessions'> {
  public: true
  sessions: AcademyLesson[]
}

export interface AcademyLesson extends Lesson {
  url: string
  /** The address of the video. `url` is not an address, but the id of the lesson's page. */
  video: string
}

/** A purchase of courses at the simulated card provider. Not paid yet if `paidAt` is missing. */
export interface AcademyCheckout {
  _id: string
  professionalId: string
  /** The id of a course, or `ALL_COURSES` for all courses. */
  wanted: string
  /** In cents. */
  amount: number
  createdAt: Date
  paidAt?: Date
}

/**
 * An account at the simulated video call service. `code` connects the account once, and `token` is used from then on.
 * Only the hashes of both are stored.
 */
export interface MeetingAccount {
  _id: string
  /** The address of the account's video call room. */
  room: string
  code?: string
  codeEndsAt?: Date
  token?: string
}

/** The account of a business at the simulated card provider. */
export interface CardAccount {
  _id: string
  email: string
  createdAt: Date
  /** The first characters of the invoice numbers. Missing until the first invoice. */
  prefix?: string
  /** Hashes of two secrets: `code` connects the account once, `login` opens its dashboard until `loginEndsAt`. */
  code?: string
  login?: string
  codeEndsAt?: Date
  loginEndsAt?: Date
}

/** An attempt to charge a client's card. Amounts are in cents. */
export interface CardCharge {
  _id: string
  account: string
  customer: string
  invoice: string
  amount: number
  currency: string
  status: 'succeeded' | 'pending' | 'failed'
  description: string
  createdAt: Date
  day: string
}

/** Money that came into an account or left it, in cents. `net` is the amount without the provider's fee. */
export interface CardMovement {
  _id: string
  account: string
  type: 'charge' | 'refund' | 'payout'
  amount: number
  fee: number
  net: number
  currency: string
  description: string
  createdAt: Date
  day: string
  /** The time from which the money can be paid out to the bank. */
  availableAt: Date
}

export interface CardPayout {
  _id: string
  account: string
  amount: number
  currency: string
  createdAt: Date
  day: string
  arrivesAt: Date
  arrivalDay: string
}

/** The result of charging a test card. Each test card always has the same result. */
export type CardOutcome = CardCharge['status']

/** A discount on a subscription, from `start` on. */
export interface CardDiscount {
  coupon: Coupon
  start: Date
  /** When the discount ends. Missing if it has no end, or if its coupon is for a single payment. */
  end?: Date
  /** Whether this discount is included in the number of uses of its coupon. */
  isCounted?: boolean
}

/** The price of a plan. Amounts are in cents. */
export interface CardPrice {
  plan: string
  amount: number
  /** The amount of the next payment, if it differs from the later payments. */
  next?: number
  currency: string
  /** The number of months between two payments. */
  months: number
}

/** A client's subscription at the simulated card provider, on the account of one professional. */
export interface CardSubscription extends CardPrice {
  _id: string
  account: string
  customer: string
  card: CardOutcome
  /**
   * `begun` is the id of the last plan whose automations have run. `packsOf` is the id of the plan whose vouchers the
   * client gets with each payment.
   */
  begun?: string
  packsOf?: string
  /**
   * The ids of all plans whose automations have run for the client. Missing in older documents, which only have
   * `begun`.
   */
  hadPlans?: readonly string[]
  /**
   * `invoice` is the id of the invoice for the current payment period. If the bank has refused the charge, the client
   * can pay by hand until `payBy`. `isPaidBack` says whether the whole amount was refunded.
   */
  invoice?: string
  payBy?: Date
  /** When the client was asked to pay. Only in older documents, which have no `payBy`. */
  askedAt?: Date
  isPaidBack?: boolean
  /**
   * The id of another plan to which the client has changed during the current payment period, if the automations of
   * that plan have already run. This is possible for one plan in each period, so that clients do not get the content of
   * many plans for one payment.
   */
  broughtBesides?: string
  discount?: CardDiscount
  /**
   * The date from which the payment periods are counted. A client who began on the 31st pays on the last day of shorter
   * months.
   */
  since: Date
  /** The time zone in which the payment periods begin and end. Missing in older documents, which use UTC. */
  zone?: string
  /**
   * The current payment period: its start, end and length, and its price without a coupon. Despite the names, this
   * period is unpaid if the bank has refused its charge. Older documents have only some of these fields.
   */
  paidSince?: Date
  paidUntil: Date
  paidMonths?: number
  paidAmount?: number
  /**
   * Whether the subscription was canceled. It then ends at `paidUntil` or, if a payment is open, at the last time to
   * pay.
   */
  endsThen: boolean
  /**
   * A copy of the fields about this subscription in the client's document. Stored if the client starts another plan
   * while an invoice of this subscription is open, and restored if the client then pays this invoice.
   */
  former?: Partial<Client['subscriptionData']>
}

/** An invoice of the simulated card provider. Amounts are in cents. */
export interface CardInvoice {
  _id: string
  account: string
  customer: string
  /** The subscription and the plan that the invoice is for. */
  subscription?: string
  plan?: string
  /** The id of a coupon that is counted as used once the invoice is paid. */
  coupon?: string
  number: string
  status: 'open' | 'paid' | 'void'
  total: number
  currency: string
  /**
   * The client's name and email at the time of the invoice. Missing in older documents, for which the current values
   * are used.
   */
  payer?: { name: string; email: string }
  /** The product, and the tax that is included in its price. Missing in older documents. */
  sold?: { name: string; tax?: { name: string; percentage: number } }
  createdAt: Date
  /** The day when the invoice was written, in the time zone that the business had at that time. */
  day: string
  /** When the money arrived. If the total is 0, the time when the invoice was written. */
  paidAt?: Date
  paidDay?: string
  /** The day on which the payment counts in the team report, if this is later than `paidDay`. */
  countsOn?: string
  /** Whether this is the client's first payment for this plan. */
  isFirst?: boolean
  /** Whether the invoice is mailed as soon as the client confirms the email. */
  isMailWaiting?: boolean
  /**
   * The team members for whom the payment counts. Only set if the client was deleted. For other clients, see
   * `CareTimes`.
   */
  carers?: readonly string[]
  creditNotes: { amount: number; createdAt: Date; day: string }[]
}

export interface Purchase {
  /** The status that the buyer's page shows. */
  status: string
  clientId?: string
}

/** A payment that a buyer has started, at the simulated card provider. */
export interface CardSetup {
  _id: string
  account: string
  /** The hash of a secret that allows the buyer's page to send a card. */
  secret: string
  createdAt: Date
  /** The result of charging the card. */
  outcome?: CardCharge['status']
  /** Set once the purchase is made, so that pressing the button twice buys only once. */
  purchase?: Purchase
}

/** A coupon at the simulated card provider, on the account of one professional. */
export interface CardCoupon extends Omit<Coupon, 'id' | 'valid'> {
  _id: string
  account: string
  /** The code that buyers type. */
  code: string
  createdAt: Date
}

/** The properties that all vouchers of a renewal share. */
export type SharedVoucherFields = Omit<VoucherContent, 'renew' | 'expirationDate' | 'expirationDays'> &
  Pick<SessionVoucher, 'generatedBy' | 'sessionVoucherId' | 'invoice'>

/**
 * A rule that regularly gives a client a new voucher. Stored separately from the vouchers, because the renewal
 * continues when the vouchers are used up or deleted.
 */
export interface VoucherRenewal {
  _id: string
  clientId: string
  /** The professional id of the team's owner. */
  team: string
  pack: SharedVoucherFields
  renew: RenewalRule
  /** When the client got the latest voucher. Missing in older documents. */
  since?: Date
  /** The day of the next voucher, and the day from which on there are no more vouchers. */
  nextDay: string
  until: string
}

/**
 * A deleted post with a workout. Kept because group members may have done the workout offline, and send their results
 * later.
 */
export interface FormerPost extends Omit<CommunityPost, 'comment' | 'reactions'> {
  endedAt: Date
}

/**
 * A deleted group, with the fields that define its members. Kept because members may send results of the group's
 * workouts later.
 */
export interface FormerGroup extends Pick<CommunityGroup, '_id' | 'owner' | 'tags' | 'tagsLogic'> {
  endedAt: Date
}

/** A question to the trainer: should the service of a client who has paid begin now? The id is the client's id. */
export interface StartOffer {
  _id: string
  /** The id of the page that asks the question, or null once the trainer has chosen to answer later. */
  page: string | null
}

/**
 * The period in which a team member looks after a client. `until` is missing while the period lasts. `from` is missing
 * in older documents.
 */
export interface CareTime {
  _id: string
  clientId: string
  memberId: string
  from?: string
  until?: string
}

/** Declares the type of the documents in a collection. Returns nothing at runtime. */
const holds = <D extends { _id: string }>() => undefined as unknown as D

/** The collections that are never sent to pages. To add a collection, add a line here. */
export const serverTables = {
  /**
   * Sign-ins that a page can resume. The id is the hash of the token. `playerId` is the push id of the device, which
   * only phones have.
   */
  Tokens: holds<{ _id: string; userId: string; usedAt: Date; playerId?: string }>(),
  /** The id is the user's id. */
  Passwords: holds<{ _id: string; hash: string }>(),
  /** Links in mails for choosing a new password. The id is the hash of the secret in the link. */
  PasswordLinks: holds<{ _id: string; userId: string; endsAt: Date }>(),
  /**
   * Secrets of the server itself, such as the password of the sample accounts. Also contains the names of the
   * migrations that have run.
   */
  Secrets: holds<{ _id: string; value: string }>(),
  Outbox: holds<Mail>(),
  /** Mails to addresses that are not confirmed yet. They are sent after the confirmation. */
  WaitingMails: holds<Mail>(),
  ClientMeals: holds<MealsOfPlan>(),
  /**
   * Items that were submitted for approval and rejected. Kept for a while, because the author may still be editing
   * them.
   */
  SentBack: holds<ItemToValidate>(),
  MeetingAccounts: holds<MeetingAccount>(),
  AcademyCourses: holds<AcademyCourse>(),
  AcademyCheckouts: holds<AcademyCheckout>(),
  CardAccounts: holds<CardAccount>(),
  CardSetups: holds<CardSetup>(),
  CardCharges: holds<CardCharge>(),
  CardMovements: holds<CardMovement>(),
  CardPayouts: holds<CardPayout>(),
  CardSubscriptions: holds<CardSubscription>(),
  CardInvoices: holds<CardInvoice>(),
  CardCoupons: holds<CardCoupon>(),
  Answers: holds<StoredAnswer>(),
  AnswersToOutboxes: holds<StoredAnswer>(),
  DueWork: holds<DueWork>(),
  VoucherRenewals: holds<VoucherRenewal>(),
  CareTimes: holds<CareTime>(),
  FormerPosts: holds<FormerPost>(),
  FormerGroups: holds<FormerGroup>(),
  StartOffers: holds<StartOffer>(),
}

export type ServerDocuments = typeof serverTables
export type TableName = CollectionName | keyof ServerDocuments
