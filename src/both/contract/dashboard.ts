import { z } from 'zod'
import { MOST_FOLLOWED } from '../sizes'
import { addedLater, id, idOf, list, method, moment, publication, type Shape } from './define'
import { LONGEST_LIST } from './lists'

/**
 * The reasons why a client may need attention. `canceled`: the subscription was canceled. `ended`: the paid time has
 * ended recently. `behind`: the client has done little of what was planned. `waiting`: the client has paid for a
 * service that has not started. `unpaid`: the client has a place in a future session for which no voucher will pay.
 */
export const ATTENTION = ['canceled', 'ended', 'behind', 'waiting', 'unpaid'] as const
export type Attention = (typeof ATTENTION)[number]

/** The first steps of a new business. */
export const FIRST_STEPS = ['client', 'workout', 'nutrition', 'session', 'plan', 'team'] as const
export type FirstStep = (typeof FIRST_STEPS)[number]

/** A client for whom nothing is planned from now on. `noTasks` names the services without a plan. */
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
  /** Returns the first steps that the caller's team has already taken. */
  getFirstStepsDone: method('team', [], z.array(z.enum(FIRST_STEPS))),
}

export const publications = {
  /**
   * The clients who need attention for one reason. Arguments: the reason, the maximum number, and the sort order. For
   * `behind`, the order 1 begins with the clients who have done the least this week. Also sends the number of all
   * clients with this reason.
   */
  allClientsToDashboardPT: publication(
    'team',
    [
      addedLater(z.enum([...ATTENTION, 'any']), 'any'),
      addedLater(z.int().min(1).max(5000), LONGEST_LIST),
      z.union([z.literal(1), z.literal(-1)]).optional(),
    ],
    ['Clients'],
    ['clientsAllCount'],
  ),
  /** The given clients with the field `noTasks`: the services for which nothing is planned from now on. */
  noTasksOfClients: publication('team', [list(idOf('Clients'), MOST_FOLLOWED)], ['Clients']),
  /** Recent activities of clients, newest first, with the names and pictures of the clients. */
  allRecentTasks: publication('team', [], ['RecentTasks', 'Clients']),
}
