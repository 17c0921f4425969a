import type { Client } from '@/both/contract/clients'
import { db } from '../../store/store'

type Offers = NonNullable<Client['subscriptionData']['offeredPlans']>

/** Changes the plans that are offered to a client. If no offer is left, also resets `waitingForOfferedPlan`. */
export const changeOffers = (clientId: string, edit: (offered: Offers) => Offers) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.offeredPlans = edit(subscriptionData.offeredPlans ?? [])
    subscriptionData.waitingForOfferedPlan &&= subscriptionData.offeredPlans.length > 0
  })
