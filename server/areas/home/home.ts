import type { CalEventType } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import { definePublications } from '../../connection/publications'
import { keep } from '../../connection/readable'
import { membersOf } from '../../connection/rights'
import { db } from '../../store/store'

const OF_THE_TEAM: CalEventType[] = ['nextProgramStart', 'archiveClient', 'programMsg', 'programForm']

const planned = ({ _id }: Client, direction: 1 | -1, from: Date): Selector => ({
  clientId: _id,
  removed: { $ne: true },
  date: direction === 1 ? { $gte: from } : { $lt: from },
})

export const publications = definePublications({
  calEvents({ client, userId }, asked, direction, from, limit) {
    if (!client || userId !== asked) return {}
    const wanted = { ...planned(client, direction, from), type: { $nin: OF_THE_TEAM } }
    return { CalEvents: db.CalEvents.find(wanted, { sort: { date: direction }, limit }) }
  },
  calEventsNutritionClient({ client, userId }, asked, direction, from, limit) {
    if (!client || userId !== asked) return {}
    const nearest = { sort: { date: direction }, limit }
    return { CalEventsNutrition: db.CalEventsNutrition.find(planned(client, direction, from), nearest) }
  },
  calEventsNutritionScheduleClient({ client }, asked, from, until) {
    if (!client || (asked && asked !== client._id)) return {}
    const date = { $gte: from, $lt: until }
    const wanted = { clientId: client._id, removed: { $ne: true }, date }
    return { CalEventsNutrition: db.CalEventsNutrition.find(wanted) }
  },
  clientReminders({ client }, from, limit) {
    if (!client) return {}
    const wanted = { removed: { $ne: true }, date: { $gte: from }, ...meantFor(client) }
    return { Reminders: db.Reminders.find(wanted, { ...OF_REMINDERS, sort: { date: 1 }, limit }) }
  },
  calEventsCompleted({ client, userId }, asked) {
    const done = { clientId: client?._id, completed: true, removed: { $ne: true } }
    const completed = client && userId === asked ? db.CalEvents.find(done, keep(['_id'])).length : 0
    return { counts: { completed } }
  },
})

/** Who else is reminded is nobody's business. */
export const OF_REMINDERS = keep(['title', 'details', 'date', 'allDay', 'duration'])

/** Named, one of all but some, or by a tag. All clients of somebody are those whom that person looks after. */
export function meantFor({ _id, tags = [], subscriptionData }: Client): Selector {
  const { professionalId, collaboratorId = [] } = subscriptionData
  const tagIds = db.Tags.find({ professionalId, name: { $in: tags } }, keep(['_id'])).map(tag => tag._id)
  const byCarers = { owner: { $in: [professionalId, ...collaboratorId] } }
  return {
    owner: { $in: membersOf(professionalId) },
    $or: [
      { participants: _id, inverseSearch: { $ne: true } },
      { participants: { $ne: _id }, inverseSearch: true, ...byCarers },
      { clientsTag: { $in: tagIds }, ...byCarers },
    ],
  }
}
