import type { Metric } from '@/both/contract/evolution'
import type { OwnMetric } from '@/both/contract/core'
import { plainText } from '@/both/plainText'
import { BODY_WEIGHT } from '@/both/storedWords'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownerOnly } from '../../rights/rights'
import { defineBulkWork } from '../../work/bulkWork'
import { db, type ChangeOf } from '../../store/store'
import { changeOwnProfile } from './changeProfile'
import { clientIdsOf } from './chatLimits'

const MAX_MEASURES = 100

export const methods = defineMethods({
  newCustomMetricForProfessional(caller, metric) {
    const { customMetrics = [] } = ownerOnly(caller)
    if (!metric.name.trim()) refuse('noName')
    if (customMetrics.some(({ id }) => id === metric.id)) return
    if (customMetrics.length >= MAX_MEASURES) refuse('tooMany')
    changeOwnProfile(caller, own => (own.customMetrics = [...customMetrics, metric]))
  },
  deleteCustomMetricForProfessional(caller, metricId) {
    if (metricId === BODY_WEIGHT) refuse('notAllowed')
    changeOwnProfile(
      caller,
      own => (own.customMetrics = own.customMetrics?.filter(({ id }) => id !== metricId)),
    )
  },
  async updateCustomMetricForAllClients(caller) {
    const { _id, customMetrics = [] } = ownerOnly(caller)
    await givingMeasures.run(_id, customMetrics, clientIdsOf(_id))
    return () =>
      changeOwnProfile(caller, own => {
        const given = new Set(customMetrics.map(({ id }) => id))
        own.customMetrics = own.customMetrics?.map(each =>
          given.has(each.id) ? { ...each, forAll: true } : each,
        )
      })
  },
})

const titleOf = ({ name = '', unit = '' }: Pick<Metric, 'name' | 'unit'>) =>
  plainText(`${name.trim()} (${unit.trim()})`)

/** Adds the measures that the client does not have yet. Existing measures stay, with their values and goals. */
function giveMeasures(clientId: string, given: readonly OwnMetric[]) {
  const known = db.Clients.findOne(clientId)?.evolution?.metrics ?? []
  const metrics = [...known]
  for (const { id, name, unit } of given) {
    const title = titleOf({ name, unit })
    if (metrics.some(metric => metric.id === id || titleOf(metric) === title)) continue
    metrics.push({ id, name, unit, data: [], updatedAt: now() })
  }
  if (metrics.length === known.length) return
  db.Clients.change(clientId, client => (client.evolution = { ...client.evolution, metrics }))
}

const givingMeasures = defineBulkWork<readonly OwnMetric[], string>(
  'giveMeasures',
  metrics => clientId => giveMeasures(clientId, metrics),
)

const MEASURES = { fields: { customMetrics: 1 } } as const
/** Gives new clients the measures that the team's owner has given to all clients (`forAll`). */
export function giveMeasuresToNewClients(changes: readonly ChangeOf<'Clients'>[]) {
  for (const { before, after } of changes) {
    if (before || !after) continue
    const { professionalId } = after.subscriptionData
    const { customMetrics = [] } = db.Professionals.findOne(professionalId, MEASURES) ?? {}
    giveMeasures(
      after._id,
      customMetrics.filter(({ forAll }) => forAll),
    )
  }
}
