import { db } from '../../store/store'

/** Takes an offered plan back from a client, once: who is left without any waits for none. */
export const withdrawPlan = (clientId: string, planId: string) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    const offered = subscriptionData.offeredPlans ?? []
    const at = offered.findLastIndex(({ plan }) => plan === planId)
    subscriptionData.offeredPlans = offered.filter((_, index) => index !== at)
    subscriptionData.waitingForOfferedPlan &&= subscriptionData.offeredPlans.length > 0
  })
