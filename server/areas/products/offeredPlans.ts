import type { Client } from '@/both/contract/clients'
import { db } from '../../store/store'

type Offers = NonNullable<Client['subscriptionData']['offeredPlans']>

/** Changes what is offered to a client: who is left without any plan waits for none. */
export const changeOffers = (clientId: string, edit: (offered: Offers) => Offers) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.offeredPlans = edit(subscriptionData.offeredPlans ?? [])
    subscriptionData.waitingForOfferedPlan &&= subscriptionData.offeredPlans.length > 0
  })
