import { vouchersFor, vouchersOf, type Paid } from '@/both/sessionVouchers'
import { client } from '@/core/whoAmI'

/** The client's own vouchers that can pay for the session. */
export const ownVouchersFor = (session: Paid) =>
  client.value ? vouchersFor(vouchersOf(client.value.subscriptionData), session, new Date()) : []
