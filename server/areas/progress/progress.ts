import type { Client } from '@/both/contract/clients'
import type { Evolution } from '@/both/contract/evolution'
import { isMeasured, latestValue } from '@/both/evolution'
import { findOpenTask } from '@/both/methods/progress'
import { comparable } from '@/both/defaultWords'
import { BODY_WEIGHT } from '@/both/storedWords'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { applyChange } from '../../connection/edits'
import { defineMethods, predictedMethod } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { managedClient, ownClient, visibleClients } from '../../rights/rights'
import { ownDocument } from '../../rights/shownPlan'
import { db } from '../../store/store'
import { openEventOfSameTask } from '../tasks'
import { recordActivity } from './compliance'

const storeStats = predictedMethod('newBodyStats', ownClient)
const storePhotos = predictedMethod('newPhotosForClient', (caller, clientId, ...photos) => {
  ownClient(caller, clientId)
  checkPhotos(caller, photos.slice(0, 3) as Photos)
})

export const methods = defineMethods({
  newBodyStats(caller, clientId, eventId, ...record) {
    const task = taskToComplete(clientId, eventId)
    storeStats(caller, clientId, task?._id, ...record)
    recordActivity(clientId, task ?? 'bodyStats')
  },
  newPhotosForClient(caller, clientId, front, side, back, eventId, day) {
    const task = taskToComplete(clientId, eventId)
    storePhotos(caller, clientId, front, side, back, task?._id, day)
    recordActivity(clientId, task ?? 'bodyPhoto')
  },
  removeCheckForClient(caller, clientId, date) {
    const { checks = [] } = ownClient(caller, clientId).evolution ?? {}
    const removed = checks.find(hasDate(date)) ?? refuse('notFound')
    const remaining = checks.filter(check => check !== removed)
    changeEvolution(clientId, evolution => {
      evolution.checks = [...remaining]
      for (const metric of evolution.metrics ?? []) {
        const value = removed.metrics?.[metric.id]
        const isNewest = isMeasured(value) && latestValue(metric.id, checks) === value
        if (!isNewest) continue
        metric.current = (latestValue(metric.id, remaining) ?? metric.data?.[0]?.y) as typeof value
        metric.updatedAt = now()
      }
    })
    for (const event of db.CalEvents.find({ clientId, type: 'bodyStats', 'result.date': date })) {
      db.CalEvents.change(event._id, draft => delete draft.result)
    }
  },
  removePhotosForClient(caller, clientId, date) {
    const { photos = [] } = ownClient(caller, clientId).evolution ?? {}
    const removed = photos.find(hasDate(date)) ?? refuse('notFound')
    changeEvolution(clientId, evolution => (evolution.photos = photos.filter(photo => photo !== removed)))
    for (const event of db.CalEvents.find({ clientId, type: 'bodyPhoto', 'photo.date': date })) {
      db.CalEvents.change(event._id, draft => delete draft.photo)
    }
  },

  newMetricForClient(caller, clientId, { name, unit, current, goal }) {
    managedClient(caller, clientId)
    const metric = { name, id: caller.newId(), unit, current, goal, data: [{ t: now(), y: current }] }
    changeEvolution(clientId, evolution => {
      evolution.metrics = [...(evolution.metrics ?? []), { ...metric, updatedAt: now() }]
    })
  },
  updateMetricGoal(caller, clientId, goal, { id }, start) {
    ownMetric(caller, clientId, id)
    changeEvolution(clientId, ({ metrics }) => {
      const metric = metrics!.find(each => each.id === id)!
      metric.goal = applyChange(String(metric.goal ?? ''), start, goal)
    })
  },
  removeMetricForClient(caller, clientId, id) {
    ownMetric(caller, clientId, id)
    if (id === BODY_WEIGHT) refuse('notAllowed')
    changeEvolution(clientId, evolution => {
      evolution.metrics = evolution.metrics!.filter(metric => metric.id !== id)
    })
  },
  updateGoal(caller, clientId, goalText, start) {
    managedClient(caller, clientId)
    changeEvolution(clientId, evolution => {
      evolution.goalText = applyChange(
        comparable(evolution.goalText),
        start && comparable(start),
        comparable(goalText),
      )
    })
  },
})

/**
 * Returns the task that new measurements or photos complete. `eventId` is the task that the client has opened. If a new
 * version of the program has replaced this task, returns the new task.
 */
function taskToComplete(clientId: string, eventId?: string | false | null) {
  const opened = eventId ? db.CalEvents.findOne(eventId) : undefined
  return findOpenTask(db, clientId, (opened && openEventOfSameTask(opened)?._id) ?? eventId)
}

export const publications = definePublications({
  clientProfileByUserIdEvolution: ({ userId }, requestedUserId) =>
    userId && userId === requestedUserId ? { Clients: ownDocument(userId) } : {},
  clientBodyPhotos(caller, clientId) {
    const visible = { ...visibleClients(caller), _id: clientId }
    const [client] = db.Clients.find(visible, selectFields(['evolution.photos']))
    return { Images: db.Images.find({ _id: { $in: picturesOf(client?.evolution?.photos) } }) }
  },
  evolutionImageById({ client }, imageId) {
    const isOwn = picturesOf(client?.evolution?.photos).includes(imageId)
    return isOwn ? { Images: db.Images.find(imageId) } : {}
  },
})

const hasDate =
  (key: Date) =>
  ({ date }: { readonly date: Date }) =>
    date.getTime() === key.getTime()

const changeEvolution = (clientId: string, change: (evolution: Evolution) => unknown) =>
  db.Clients.change(clientId, client => void change((client.evolution ??= {})))

const ownMetric = (caller: Caller, clientId: string, id: string) =>
  managedClient(caller, clientId).evolution?.metrics?.find(metric => metric.id === id) ?? refuse('notFound')

const picturesOf = (photos: NonNullable<Client['evolution']>['photos'] = []) =>
  photos.flatMap(({ front, side, back }) => [front, side, back].filter(id => id != null))

type Photos = (string | null | undefined)[]

/** Refuses if there is no photo, or if another user has uploaded one of the photos. */
function checkPhotos({ userId }: Caller, photos: Photos) {
  const ids = photos.filter(id => id != null)
  if (!ids.length) refuse('noPhoto')
  if (db.Images.count({ _id: { $in: ids }, userId }) < new Set(ids).size) refuse('notFound')
}
