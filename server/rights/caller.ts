import { idsFrom } from '@/both/ids'
import type { Person } from '@/both/methods/define'
import { roleOf } from '@/both/permissions'
import type { Seen } from '@/both/seen'
import { db } from '../store/store'

/** The connection of one open page, and the user who is signed in there. */
export interface PageConnection {
  readonly userId?: string
  /** The id of the stored sign-in. If the sign-in is deleted, the page is signed out. */
  readonly tokenId?: string
  readonly network: string
  /** True once the page has disconnected. */
  readonly isClosed?: boolean
  signIn(userId: string, tokenId: string): void
  signOut(): void
}

/** The user who makes a call. The id of the user comes from the connection, never from the arguments. */
export class Caller implements Person {
  readonly userId
  private ids?: () => string

  constructor(
    readonly connection: PageConnection,
    /** The id of the call. Empty for publications, which write nothing. */
    readonly callId = '',
    /** True if the call has waited in the outbox of an offline device. Such a call may be repeated weeks later. */
    readonly fromOutbox = false,
    /**
     * What the page showed of the documents that the call changes. Empty if the page runs an older version of the
     * application.
     */
    readonly seen: readonly Seen[] = [],
  ) {
    this.userId = connection.userId
  }

  /**
   * Returns the id for the next new document. The page computes the same ids when it predicts the result of the call.
   */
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
