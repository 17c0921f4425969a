import type { CollectionName } from '@/both/collectionNames'
import type { Course, Lesson } from '@/both/contract/academy'
import type { Client } from '@/both/contract/clients'
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import type { ItemToValidate } from '@/both/contract/library'
import type { Meal } from '@/both/contract/nutritionPlans'
import type { Coupon } from '@/both/contract/products'
import type { RenewalRule, SessionVoucher, VoucherContent } from '@/both/contract/vouchers'

export interface StoredAnswer {
  _id: string
  at: Date
  result: unknown
}

/** Somebody who has asked for something, by the user's id and the team's; both are unknown of a visitor. */
export interface Asker {
  userId?: string
  teamId?: string
}

export interface DueWork<P = unknown> {
  _id: string
  kind: string
  /** Whose doing it is; nobody's where it falls due by itself. */
  askedBy?: Asker
  at: Date
  /** The same as `at`, until the work has failed. */
  tryAt: Date
  failures: number
  /** Counts up: what falls due at the same moment is done in the order in which it was planned. */
  order?: number
  payload: P
}

export interface Mail {
  _id: string
  /** The business in whose name it comes; without one, it comes from the platform. */
  from?: string
  to: string
  subject: string
  html: string
  text: string
  sentAt: Date
}

/** Apart from the client's document, which travels to many a screen that shows no meals. */
export interface MealsOfPlan {
  _id: string
  clientId: string
  planId: string
  meals: readonly Meal[]
}

/** A course as the platform's makers keep it; it belongs to nobody's team. */
export interface AcademyCourse extends Omit<Course, 'sessions'> {
  public: true
  sessions: AcademyLesson[]
}

export interface AcademyLesson extends Lesson {
  url: string
  /** What the form shows. */
  video: string
}

/** A purchase that waits at the card provider's double until it is paid. */
export interface AcademyCheckout {
  _id: string
  professionalId: string
  /** A course, or all of them. */
  wanted: string
  /** In cents. */
  amount: number
  createdAt: Date
  paidAt?: Date
}

/** An account at the meeting service, with the hashes of what connects it, once, and of what uses it from then on. */
export interface MeetingAccount {
  _id: string
  /** The address of its own meeting room. */
  room: string
  code?: string
  codeEndsAt?: Date
  token?: string
}

/** The account of a business at the card provider. */
export interface CardAccount {
  _id: string
  email: string
  createdAt: Date
  /** What the numbers of its invoices begin with, from the first one on. */
  prefix?: string
  /** Hashes of what connects the account, once, and of what opens its dashboard, for a while. */
  code?: string
  login?: string
  codeEndsAt?: Date
  loginEndsAt?: Date
}

/** An attempt to take money from a client's card; amounts in cents. */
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

/** Money that came into an account or left it; `net` is what remains of it after the provider's fee. */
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
  /** From then on it can go to the bank. */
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

/** What a card does each time that money is taken from it. */
export type CardOutcome = CardCharge['status']

/** A discount on what a subscription costs, from a moment on. */
export interface CardDiscount {
  coupon: Coupon
  start: Date
  /** Without an end it goes on, or for a coupon of one payment until there was one. */
  end?: Date
  /** It was counted as used. */
  isCounted?: boolean
}

/** What is charged for a plan; amounts in cents. */
export interface CardPrice {
  plan: string
  amount: number
  /** In place of the amount, for the next payment alone. */
  next?: number
  currency: string
  /** Between two payments. */
  months: number
}

/** A subscription as the card provider's double keeps it, on the connected account of one professional. */
export interface CardSubscription extends CardPrice {
  _id: string
  account: string
  customer: string
  card: CardOutcome
  /** The plan that has brought last what it brings, and the one whose packs come with the payments. */
  begun?: string
  packsOf?: string
  /** All that have brought something; older ones only know the last. */
  hadPlans?: readonly string[]
  /** Of the present period, until when it can be paid by hand after the bank has refused it, and whether all went back. */
  invoice?: string
  payBy?: Date
  /** Older ones only know when the client was asked. */
  askedAt?: Date
  isPaidBack?: boolean
  /** The one other plan whose things this payment has brought, by the client's own choice. */
  broughtBesides?: string
  discount?: CardDiscount
  /** Periods are reckoned from here: who began on the 31st pays on the last of shorter months. */
  since: Date
  /** Where the days of its periods are counted; older ones go by Greenwich. */
  zone?: string
  /** The period that is paid for, how long it was, and its price without any coupon; older ones do not know all of it. */
  paidSince?: Date
  paidUntil: Date
  paidMonths?: number
  paidAmount?: number
  endsThen: boolean
  /** What the client's document told of it, where another plan has taken its place there before it was paid. */
  former?: Partial<Client['subscriptionData']>
}

/** An invoice as the card provider's double keeps it; amounts in cents. */
export interface CardInvoice {
  _id: string
  account: string
  customer: string
  /** Of which it is a payment, and for which plan. */
  subscription?: string
  plan?: string
  /** Of a coupon that counts as used once the money has arrived. */
  coupon?: string
  number: string
  status: 'open' | 'paid' | 'void'
  total: number
  currency: string
  /** As the client was called when it was written; old ones go by the client. */
  payer?: { name: string; email: string }
  /** What was bought, and the tax that its price holds; old ones do not tell. */
  sold?: { name: string; tax?: { name: string; percentage: number } }
  createdAt: Date
  /** On which it was written, as it was for the business then; so are all days of money. */
  day: string
  /** When the money arrived, or at once where nothing was to pay. */
  paidAt?: Date
  paidDay?: string
  /** The client's first one for this plan. */
  isFirst?: boolean
  /** Who looked after the client on that day; as long as the client is there, the care times tell. */
  carers?: readonly string[]
  creditNotes: { amount: number; createdAt: Date; day: string }[]
}

export interface Purchase {
  /** What the buyer is told. */
  status: string
  clientId?: string
}

/** A payment that a buyer has begun, as the card provider's double keeps it. */
export interface CardSetup {
  _id: string
  account: string
  /** The hash of what lets the buyer's page hand over a card. */
  secret: string
  createdAt: Date
  /** What happens when money is taken from the card. */
  outcome?: CardCharge['status']
  /** Whoever presses twice buys once. */
  purchase?: Purchase
}

/** A discount as the card provider's double keeps it, on the connected account of one professional. */
export interface CardCoupon extends Omit<Coupon, 'id' | 'valid'> {
  _id: string
  account: string
  /** What buyers type. */
  code: string
  createdAt: Date
}

/** What is the same in every pack of a renewal. */
export type Pack = Omit<VoucherContent, 'renew' | 'expirationDate' | 'expirationDays'> &
  Pick<SessionVoucher, 'generatedBy' | 'sessionVoucherId' | 'invoice'>

/** Apart from the packs: it goes on whatever becomes of them. */
export interface VoucherRenewal {
  _id: string
  clientId: string
  /** The professional id of the team's owner. */
  team: string
  pack: Pack
  renew: RenewalRule
  /** When the last of its packs came; older ones do not know. */
  since?: Date
  /** When the next pack is given, and from which day on none is any more. */
  nextDay: string
  until: string
}

/** What members of a group were to train by a post that is gone. */
export interface FormerPost extends Omit<CommunityPost, 'comment' | 'reactions'> {
  endedAt: Date
}

/** Who belonged to a group that is gone. */
export interface FormerGroup extends Pick<CommunityGroup, '_id' | 'owner' | 'tags' | 'tagsLogic'> {
  endedAt: Date
}

/** By the client's id. */
export interface StartOffer {
  _id: string
  /** Where the owner is asked; nowhere any more once that was answered. */
  page: string | null
}

/** From which day on, and until which, somebody has looked after a client; older ones do not know when it began. */
export interface CareTime {
  _id: string
  clientId: string
  memberId: string
  from?: string
  until?: string
}

const holds = <D extends { _id: string }>() => undefined as unknown as D

/** Collections that never leave the server. Whoever needs another one adds a line. */
export const serverTables = {
  /** Sign-ins that can be resumed; the id is the token's hash. */
  Tokens: holds<{ _id: string; userId: string; usedAt: Date }>(),
  /** The id is the user's. */
  Passwords: holds<{ _id: string; hash: string }>(),
  /** Links of mails that let somebody choose a new password; the id is the hash of what the link holds. */
  PasswordLinks: holds<{ _id: string; userId: string; endsAt: Date }>(),
  /** Values of the server's own, such as the sample accounts' password. */
  Secrets: holds<{ _id: string; value: string }>(),
  Outbox: holds<Mail>(),
  /** Mails to an address that nobody has confirmed yet. */
  WaitingMails: holds<Mail>(),
  ClientMeals: holds<MealsOfPlan>(),
  /** What was handed in and not approved: its author may still be editing it. */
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
  /** Of services that clients have paid, and wait for. */
  StartOffers: holds<StartOffer>(),
}

export type ServerDocuments = typeof serverTables
export type TableName = CollectionName | keyof ServerDocuments
