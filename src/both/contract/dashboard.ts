import { z } from 'zod'
import { MOST_FOLLOWED } from '../sizes'
import { added, id, idOf, list, method, moment, publication, type Shape } from './define'
import { LONGEST_LIST } from './lists'

/**
 * Whose subscription was cancelled, whose paid time has ended lately, who does little of what was planned, who has paid
 * for a service that nobody has begun, and who has a place in a session to come that no voucher will pay.
 */
export const ATTENTION = ['canceled', 'ended', 'behind', 'waiting', 'unpaid'] as const
export type Attention = (typeof ATTENTION)[number]

/** With what a business begins. */
export const FIRST_STEPS = ['client', 'workout', 'nutrition', 'session', 'plan', 'team'] as const
export type FirstStep = (typeof FIRST_STEPS)[number]

/** Somebody for whom nothing is planned from now on, and the services that this concerns. */
const unplannedClient = z.object({
  _id: id,
  createdAt: moment.optional(),
  imgId: z.string().optional(),
  personalData: z.object({
    name: z.string(),
    surname: z.string().optional(),
    services: z.array(z.string()).optional(),
  }),
  subscriptionData: z.object({ plan_name: z.string().optional() }),
  noTasks: z.array(z.string()),
})
export type UnplannedClient = Shape<typeof unplannedClient>

export const methods = {
  getClientsWithoutPlanification: method('team', [], z.array(unplannedClient)),
  /** Those that the caller's team has taken already. */
  getFirstStepsDone: method('team', [], z.array(z.enum(FIRST_STEPS))),
}

export const publications = {
  /**
   * As many as wanted of those who need attention for one reason; `clientsAllCount` tells how many there are. Who
   * does little is ordered by the share of the week: 1 begins with the least.
   */
  allClientsToDashboardPT: publication(
    'team',
    [
      added(z.enum([...ATTENTION, 'any']), 'any'),
      added(z.int().min(1).max(5000), LONGEST_LIST),
      z.union([z.literal(1), z.literal(-1)]).optional(),
    ],
    ['Clients'],
    ['clientsAllCount'],
  ),
  /** Clients with `noTasks`, the services for which nothing is planned from now on. */
  noTasksOfClients: publication('team', [list(idOf('Clients'), MOST_FOLLOWED)], ['Clients']),
  /** What clients have done lately, the newest first, with their names and faces. */
  allRecentTasks: publication('team', [], ['RecentTasks', 'Clients']),
}
