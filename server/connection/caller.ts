import { idsFrom } from '@/both/ids'
import type { Person } from '@/both/methods/define'
import { roleOf } from '@/both/permissions'
import type { Seen } from '@/both/seen'
import { db } from '../store/store'

/** One page that is connected, and who has signed in there. */
export interface Line {
  readonly userId?: string
  /** The stored sign-in that it relies on. */
  readonly tokenId?: string
  readonly network: string
  /** Whether the page is gone, and waits for no answer any more. */
  readonly isClosed?: boolean
  enter(userId: string, tokenId: string): void
  leave(): void
}

/** Who calls, taken from the connection and never from what was sent. */
export class Caller implements Person {
  readonly userId
  private ids?: () => string

  constructor(
    readonly connection: Line,
    /** Only calls have one: publications write nothing, and run again and again. */
    readonly callId = '',
    /** It was kept on a device until it could leave, and may come again after a long time. */
    readonly fromOutbox = false,
    /** How the documents were on show that the arguments name; older pages don't say. */
    readonly seen: readonly Seen[] = [],
  ) {
    this.userId = connection.userId
  }

  /** Gives ids for this call, the same ones that the page has predicted. */
  readonly newId = () => (this.ids ??= idsFrom(this.callId))()

  get user() {
    return this.userId ? db.Users.findOne(this.userId) : undefined
  }

  get role() {
    return roleOf(this.user?.roles)
  }

  get professional() {
    return this.userId ? db.Professionals.findOne({ userId: this.userId }) : undefined
  }

  get client() {
    return this.userId ? db.Clients.findOne({ userId: this.userId }) : undefined
  }

  get teamId() {
    const own = this.professional
    return own?.subscriptionData?.teamProfessional ?? own?._id ?? this.client?.subscriptionData.professionalId
  }
}
