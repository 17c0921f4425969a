import type { Client } from '@/both/contract/clients'
import type { Addon, Plan } from '@/both/contract/products'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../rights/caller'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { db } from '../../store/store'
import { VOUCHER_OFFER_FIELDS } from '../products'
import { sellsEndedVoucher } from '../vouchers'

/** The fields of a product that a price list shows. */
const ON_SALE = ['name', 'description', 'price', 'currency', ...VOUCHER_OFFER_FIELDS]
const PLANS = [...ON_SALE, 'owner', 'frecuency', 'firstMonthExtra', 'trialPeriod']
const ADDONS = [...ON_SALE, 'professionalId']

const NEWEST_FIRST = { sort: { updatedAt: -1 } } as const

/** Selects the products whose vouchers will still be valid when the client gets them. */
const withValidVouchers = (client: Client, products: readonly (Plan | Addon)[]) => ({
  _id: { $in: products.filter(product => !sellsEndedVoucher(product, client)).map(({ _id }) => _id) },
})
/** Selects the products that are on sale for all clients, or were offered to this client. */
const forAllClientsOr = (ids: readonly string[] = []) => ({
  removed: { $ne: true },
  $or: [{ visibleAllClients: true }, { _id: { $in: ids } }],
})
const offeredPlanIds = ({ subscriptionData }: Client) =>
  subscriptionData.offeredPlans?.map(({ plan }) => plan)

const plansFor = (client: Client): Selector => {
  const { professionalId: owner } = client.subscriptionData
  return withValidVouchers(
    client,
    db.SubscriptionPlans.find({ owner, ...forAllClientsOr(offeredPlanIds(client)) }),
  )
}
const addonsFor = (client: Client): Selector => {
  const { professionalId, privateAddonsOffered } = client.subscriptionData
  const offered = privateAddonsOffered?.map(({ addon }) => addon)
  return withValidVouchers(client, db.Addons.find({ professionalId, ...forAllClientsOr(offered) }))
}

const ownClient = ({ client, userId }: Caller, requestedUserId: string) =>
  userId === requestedUserId ? client : undefined

export const publications = definePublications({
  allActivePlansForClient(caller, requestedUserId, limit) {
    const client = ownClient(caller, requestedUserId)
    if (!client) return {}
    const wanted = plansFor(client)
    return {
      SubscriptionPlans: db.SubscriptionPlans.find(wanted, {
        ...NEWEST_FIRST,
        ...selectFields(PLANS),
        limit,
      }),
      counts: { activePlansForClientAllCount: db.SubscriptionPlans.count(wanted) },
    }
  },
  allActiveAddonsForClientStatic({ client }, limit) {
    if (!client) return {}
    const wanted = addonsFor(client)
    return {
      Addons: db.Addons.find(wanted, { ...NEWEST_FIRST, ...selectFields(ADDONS), limit }),
      counts: { activeAddonsForClientAllCount: db.Addons.count(wanted) },
    }
  },
  subscriptionPlansOfferedPlans(caller, requestedUserId) {
    const client = ownClient(caller, requestedUserId)
    if (!client) return {}
    const { professionalId: owner } = client.subscriptionData
    const offered = db.SubscriptionPlans.find({
      owner,
      removed: false,
      _id: { $in: offeredPlanIds(client) ?? [] },
    })
    return {
      SubscriptionPlans: db.SubscriptionPlans.find(withValidVouchers(client, offered), selectFields(PLANS)),
    }
  },
})
