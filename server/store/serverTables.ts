import type { StoredAnswer } from '../connection/answers'
import type { MealsOfPlan } from '../areas/nutrition/givenPlans'
import type { DueWork } from '../dueWork'
import type { Mail } from '../mails/outbox'
import type { AcademyCourse } from '../areas/academy/academy'
import type { AcademyCheckout } from '../areas/academy/checkout'
import type { CardInvoice } from '../areas/payments/cardInvoices'
import type { MeetingAccount } from '../areas/agenda/meetingAccount'
import type { CardAccount } from '../areas/payments/account'
import type { CardSetup } from '../areas/payments/cardSetups'
import type { CardSubscription } from '../areas/payments/cards'
import type { CardCharge, CardMovement, CardPayout } from '../areas/payments/ledger'
import type { CardCoupon } from '../areas/products/coupons'
import type { VoucherRenewal } from '../areas/vouchers/renewing'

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
  ClientMeals: holds<MealsOfPlan>(),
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
}

export type ServerDocuments = typeof serverTables
