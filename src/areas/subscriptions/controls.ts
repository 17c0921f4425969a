import { hasEnded, isCanceled } from '@/both/clientSubscription'
import type { Role } from '@/both/contract/core'
import type { Subscription } from './states'

const FOR_TRAINERS = ['initiateService', 'modifyPlan'] as const
type Control = (typeof FOR_TRAINERS)[number] | 'cancelAtPeriodEnd' | 'notCancelAtPeriodEnd'

/** Returns the actions that the user can take on a subscription, in the order of the buttons. */
export const controlsOf = (
  subscription: Subscription,
  role: Role | undefined,
  isNarrow: boolean,
): readonly Control[] => {
  const { status, planActive, archived, cancel_at_period_end: isEnding } = subscription
  if (role === 'collaborator' || isCanceled(subscription) || status === 'activeGuest') return []
  const waits = planActive === false && !archived
  const isExpired = status === 'incomplete_expired'
  const start: Control[] = waits && (isNarrow || !isExpired) ? ['initiateService'] : []
  const cancel: Control[] = isExpired ? [] : ['cancelAtPeriodEnd']
  const running: Control[] = isNarrow ? ['modifyPlan', ...cancel] : [...cancel, 'modifyPlan']
  const all: Control[] = [...start, ...(isEnding ? (['notCancelAtPeriodEnd'] as const) : running)]
  return role === 'professional' ? all : all.filter(control => !FOR_TRAINERS.some(only => only === control))
}

/** Plans can only be offered to clients who have no running plan. */
export const canBeOffered = (subscription: Subscription) =>
  !subscription.planActive || subscription.status === 'activeGuest' || hasEnded(subscription)
