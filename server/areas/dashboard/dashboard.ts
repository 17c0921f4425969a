import type { Attention, UnplannedClient } from '@/both/contract/dashboard'
import type { Selector } from '@/both/selector/types'
import { thisMinute } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields, OF_CLIENTS } from '../../rights/readable'
import { teamOf, visibleClients } from '../../rights/rights'
import { inSlices } from '../../work/inSlices'
import { db } from '../../store/store'
import { clientsWithUnpaidDates } from '../agenda'
import { NEWEST_TASKS } from '../progress'
import { sortClients, NO_EXAMPLE, NOT_APART, NOT_ARCHIVED } from '../sharing'
import { firstStepsDone } from './firstSteps'
import { unplannedToday } from './unplanned'

const DAY = 24 * 3_600_000
/** Clients whose plan ended within this time are shown, so that the trainer can remind them to renew it. */
const ENDED_WITHIN = 8 * DAY
/** Clients are shown as behind if they have completed at most this share of the week's tasks, in percent. */
const BEHIND_AT_MOST = 50

/**
 * Leaves out archived clients, sample clients, and clients who have neither confirmed their email address nor paid
 * anything. Unconfirmed clients only appear in the list of clients.
 */
const ACTIVE_CLIENTS: Selector = { ...NOT_ARCHIVED, ...NO_EXAMPLE, ...NOT_APART }

/** "any" selects all clients that the caller may see. Only pages of older versions of the application request it. */
type Reason = Attention | 'any'
const SELECTORS: Record<Reason, (caller: Caller) => Selector> = {
  canceled: () => ({ ...ACTIVE_CLIENTS, 'subscriptionData.canceled_at': { $ne: null } }),
  ended() {
    const now = thisMinute()
    const since = new Date(now.getTime() - ENDED_WITHIN)
    return { 'subscriptionData.current_period_end': { $gte: since, $lte: now } }
  },
  behind: () => ({ ...ACTIVE_CLIENTS, 'subscriptionData.compliance.week': { $lte: BEHIND_AT_MOST } }),
  waiting: () => ({
    ...ACTIVE_CLIENTS,
    'subscriptionData.status': 'active',
    'subscriptionData.planActive': false,
  }),
  unpaid: caller => ({ _id: { $in: clientsWithUnpaidDates(teamOf(caller)) } }),
  any: () => ({}),
}
const SORT_KEYS: Record<Reason, string> = {
  canceled: 'subscriptionData.canceled_at',
  ended: 'subscriptionData.current_period_end',
  behind: 'subscriptionData.compliance.week',
  waiting: 'subscriptionData.start_date',
  unpaid: 'personalData.surname',
  any: 'createdAt',
}

const fieldsFor = (caller: Caller, reason: Reason) =>
  reason === 'any'
    ? { fields: { ...OF_CLIENTS.inMenus(caller).fields, ...OF_CLIENTS.onHome.fields } }
    : OF_CLIENTS.onHome

const IN_ROWS = selectFields([
  ...['createdAt', 'imgId', 'personalData.name', 'personalData.surname', 'personalData.services'],
  ...['userId', 'subscriptionData.plan_name'],
])

export const methods = defineMethods({
  getFirstStepsDone: caller => firstStepsDone(teamOf(caller)),
  async getClientsWithoutPlanification(caller) {
    const clients = db.Clients.find({ ...visibleClients(caller), ...ACTIVE_CLIENTS }, IN_ROWS)
    const found: UnplannedClient[] = []
    const unplannedServices = unplannedToday()
    await inSlices(sortClients(clients, { orderBy: 'personalData.name', order: 1 }), client => {
      const noTasks = unplannedServices(client)
      if (noTasks.length) found.push({ ...client, noTasks })
    })
    return () => found
  },
})

const recentTasks = (caller: Caller) => {
  const clientIds = db.Clients.find(visibleClients(caller), selectFields(['_id'])).map(({ _id }) => _id)
  return db.RecentTasks.find({ clientId: { $in: clientIds } }, { sort: { date: -1 }, limit: NEWEST_TASKS })
}

export const publications = definePublications({
  allClientsToDashboardPT(caller, attention, limit, order = -1) {
    const wanted = { ...visibleClients(caller), ...SELECTORS[attention](caller) }
    const sort = { [SORT_KEYS[attention]]: order, 'personalData.name': 1 } as const
    const found = db.Clients.find(wanted, { ...fieldsFor(caller, attention), sort })
    return { Clients: found.slice(0, limit), counts: { clientsAllCount: found.length } }
  },
  noTasksOfClients(caller, clientIds) {
    const clients = db.Clients.find({ $and: [visibleClients(caller), { _id: { $in: clientIds } }] }, IN_ROWS)
    const unplannedServices = unplannedToday()
    return { Clients: clients.map(client => ({ ...client, noTasks: unplannedServices(client) })) }
  },
  allRecentTasks(caller) {
    const tasks = recentTasks(caller)
    const clientIds = [...new Set(tasks.map(({ clientId }) => clientId))]
    return { RecentTasks: tasks, Clients: db.Clients.find({ _id: { $in: clientIds } }, OF_CLIENTS.onHome) }
  },
})
