import type { Client } from './contract/clients'

/** Goes on until somebody cancels it. */
export const runsOn = ({ status, cancel_at_period_end }: Client['subscriptionData']) =>
  (status === 'active' || status === 'trialing') && !cancel_at_period_end

export const paysOn = (data: Client['subscriptionData']) => !!data.stripeSubscription && runsOn(data)
