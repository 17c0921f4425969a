import type { CalEvent } from '@/both/contract/calEvents'
import type { GroupResult } from '@/both/contract/community'
import { storedNumber } from '@/both/storedNumber'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { personOf, postFor } from './feed'
import { ownGroup } from './members'
import { eventOfPost } from './posts'

export const methods = defineMethods({
  calEventByClientFromCommunity(caller, { groupId, calEventOrigin }) {
    const post = postFor(caller, calEventOrigin, groupId)
    const event = eventOfPost(caller.client!, post, ownGroup(caller, groupId))
    return event ? { _id: event._id, type: event.type, completed: event.completed } : null
  },
  getResultsCommunityGroupEvent(caller, { calEventsCommunityId, type }) {
    const post = postFor(caller, calEventsCommunityId)
    const completedEvents = db.CalEvents.find({
      calEventCommunityOrigin: post._id,
      calEventCommunityGroup: post.groupId,
      type,
      completed: true,
      removed: { $ne: true },
    })
    const results = completedEvents
      .filter(visibleTo(caller, completedEvents))
      .flatMap(event => resultOf(event) ?? [])
    const ranked = results.sort(
      (...two) => byDone(...two) || (type === 'cardio' && byDistance(...two)) || byTime(...two),
    )
    // The average only contains the results that are shown. Otherwise, members could calculate a result that somebody
    // has not shared.
    return { allCalEvents: ranked, average: averageOf(ranked.filter(isDone)) }
  },
})

/**
 * Returns a function that tells whether the caller may see a result. Clients see the results that were shared with the
 * group. Trainers also see the other results of their own clients.
 */
function visibleTo(caller: Caller, events: readonly CalEvent[]) {
  const isShown = ({ shareWithGroup }: CalEvent) => shareWithGroup === true
  if (caller.role === 'client') return isShown
  const ofThese = { _id: { $in: events.map(({ clientId }) => clientId) } }
  const own = new Set(
    db.Clients.find({ $and: [visibleClients(caller), ofThese] }, { fields: { _id: 1 } }).map(
      ({ _id }) => _id,
    ),
  )
  return (event: CalEvent) => isShown(event) || own.has(event.clientId)
}

function resultOf({ _id, clientId, type, workout, resultCardio, shareWithGroup }: CalEvent) {
  const person = personOf(clientId)
  if (!person) return undefined
  // Only the trainer may read comments.
  const comments = undefined
  const { images, resultGeneral } = workout ?? {}
  const eventResult = {
    _id,
    type,
    ...(workout && { workout: { images, resultGeneral: { ...resultGeneral, comments } } }),
    ...(resultCardio && { resultCardio: { ...resultCardio, comments } }),
  }
  return { clientId, ...person, shareWithGroup: !!shareWithGroup, eventResult } as GroupResult
}

/** False if the client has done no exercise of the workout. Such results come last, although their time is short. */
const isDone = ({ eventResult: { workout } }: GroupResult) => workout?.resultGeneral?.compliance !== 0

const secondsOf = ({ eventResult: { workout, resultCardio } }: GroupResult) => {
  const { hours, minutes, seconds } = (workout?.resultGeneral ?? resultCardio?.target)?.time ?? {}
  return (Number(hours) || 0) * 3600 + (Number(minutes) || 0) * 60 + (Number(seconds) || 0)
}
const numberOf = (stored?: string | number) => storedNumber(stored) ?? 0
/** Returns the distance in steps of 0.1 kilometers, so that almost equal distances have the same rank. */
const distanceOf = ({ eventResult }: GroupResult) =>
  Math.round(numberOf(eventResult.resultCardio?.target?.distance) * 10)

const byDone = (one: GroupResult, other: GroupResult) => Number(isDone(other)) - Number(isDone(one))
const byDistance = (one: GroupResult, other: GroupResult) => distanceOf(other) - distanceOf(one)
/** Results without a time come last. */
const byTime = (one: GroupResult, other: GroupResult) =>
  (secondsOf(one) || Infinity) === (secondsOf(other) || Infinity)
    ? 0
    : (secondsOf(one) || Infinity) - (secondsOf(other) || Infinity)

/** Returns the averages of the results. A result that lacks a value is left out of the average for this value. */
function averageOf(results: readonly GroupResult[]) {
  const mean = (valueOf: (result: GroupResult) => number, digits = 1) => {
    const values = results.map(valueOf).filter(Boolean)
    const sum = values.reduce((total, value) => total + value, 0)
    return values.length ? Number((sum / values.length).toFixed(digits)) : undefined
  }
  const time = mean(secondsOf, 0)
  return {
    ...(time && {
      time: {
        hours: Math.floor(time / 3600),
        minutes: Math.floor((time % 3600) / 60),
        seconds: time % 60,
      },
    }),
    rpe: mean(({ eventResult: { workout, resultCardio } }) =>
      numberOf(workout?.resultGeneral?.rpe ?? resultCardio?.rpe),
    ),
    distance: mean(({ eventResult }) => numberOf(eventResult.resultCardio?.target?.distance)),
    calories: mean(({ eventResult }) => numberOf(eventResult.resultCardio?.target?.calories), 0),
  }
}
