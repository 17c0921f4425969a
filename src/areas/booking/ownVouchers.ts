import { vouchersFor, vouchersOf, type Paid } from '@/both/sessionVouchers'
import { client } from '@/core/whoAmI'

/** Of the signed-in client, those that can pay for a session. */
export const ownVouchersFor = (session: Paid) =>
  client.value ? vouchersFor(vouchersOf(client.value.subscriptionData), session, new Date()) : []
