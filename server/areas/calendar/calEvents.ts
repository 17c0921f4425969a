/**
 * The calendar of a client (`CalEvents`): what trainers plan there, such as workouts, forms and messages, and the
 * activities that clients add themselves.
 */
import {
  editedCalEvent,
  type CalEvent,
  type EditedCalEvent,
  type NewCalEvent,
} from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import { copy } from '@/both/frozen'
import { findNeededPermissions } from '@/both/permissions'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import {
  isPlannedBy,
  managedClient,
  membersOf,
  ownClient,
  permittedAll,
  teamOf,
  visibleClients,
} from '../../rights/rights'
import { asShown, shownEvents } from '../../rights/shownPlan'
import { between } from '../../store/between'
import { db } from '../../store/store'
import { manageable, removeParticipant } from '../agenda'
import { ownFile } from '../messaging'
import { teamForm } from '../forms'
import { groupOfEvent, isSharedWith, addPostToCalendar, withoutOwnNotes } from '../groups'
import { remindersFor, OF_REMINDERS } from '../home'
import { recordActivity, recalculateComplianceClient, removeActivity } from '../progress'
import { planDelivery } from '../tasks'
import { editEvent } from './editEvent'
import { dayAndDateFor } from './dayAndDate'

export const methods = defineMethods({
  addEventToClient(caller, { calEventCommunityOrigin: postId, ...event }) {
    const client =
      caller.role === 'client' ? checkOwnEvent(caller, event, postId) : managedClient(caller, event.clientId)
    permitPlanning(caller, event)
    if (caller.role === 'client' && postId) {
      return addPostToCalendar(caller, client, postId, { ...event, ...dayAndDateFor(event, caller, client) })
    }
    return addEvent(caller, client, event)
  },
  addEventsOnDays(caller, events, days) {
    for (const event of events) {
      const client = managedClient(caller, event.clientId)
      permitPlanning(caller, event)
      for (const day of days) insertEvent(caller, client, { ...event, ...day })
    }
    for (const clientId of new Set(events.map(event => event.clientId))) recalculateComplianceClient(clientId)
  },
  updateEventToClient(caller, event, eventId, start) {
    const stored = editableEvent(caller, eventId)
    if (stored.type === 'liveSession') refuse('notAllowed')
    refuseSent(stored)
    const edited: EditedCalEvent = copy(event)
    const before: EditedCalEvent = copy(start ?? contentOf(stored))
    permitPlanning(caller, { ...edited, type: stored.type }, stored)
    const newDay = edited.day === before.day ? undefined : edited.day
    const isMoved = !!newDay || edited.date.getTime() !== before.date.getTime()
    const moved = { type: stored.type, day: newDay, date: edited.date }
    const client = db.Clients.findOne(stored.clientId)!
    Object.assign(edited, isMoved ? dayAndDateFor(moved, caller, client) : { day: before.day })
    editEvent(caller, stored, { start: before, edited })
    updateDependents(eventId)
  },
  removeEventToClient(caller, { _id }) {
    const event = caller.role === 'client' ? ownActivity(caller, _id) : editableEvent(caller, _id)
    refuseSent(event)
    const session = event.type === 'liveSession' ? sessionOfEvent(event) : undefined
    if (session) manageable(caller, 'liveSession', session)
    if (session && session.date <= now()) refuse('sessionBegun')
    if (event.type !== 'liveSession' && !isPlannedBy(caller, event)) permitPlanning(caller, event, event)
    db.CalEvents.change(_id, draft => Object.assign(draft, { removed: true, updatedAt: now() }))
    if (session) removeParticipant(caller, session._id, event.clientId)
    removeActivity(event)
    updateDependents(_id)
  },
})

function insertEvent(caller: Caller, client: Client, event: NewCalEvent) {
  const eventId = db.CalEvents.insert({
    ...event,
    _id: caller.newId(),
    ...dayAndDateFor(event, caller, client),
    clientId: client._id,
    professionalId: caller.professional?._id ?? client.subscriptionData.professionalId,
    completed: event.type === 'registerActivity',
    removed: false,
    createdAt: now(),
    updatedAt: now(),
  })
  const stored = db.CalEvents.findOne(eventId)!
  planDelivery(stored)
  return stored
}

function addEvent(caller: Caller, client: Client, event: NewCalEvent) {
  const stored = insertEvent(caller, client, event)
  recalculateComplianceClient(client._id)
  if (stored.completed && caller.role === 'client') recordActivity(client._id, stored)
  return stored._id
}

const FIELDS = Object.keys(editedCalEvent.shape)
const contentOf = (event: CalEvent) =>
  Object.fromEntries(Object.entries(event).filter(([field]) => FIELDS.includes(field))) as EditedCalEvent

/** Returns the session of a calendar event, if the client still takes part in it. */
const sessionOfEvent = ({ payload, clientId: participants }: CalEvent) =>
  db.LiveSessions.findOne({ _id: payload?._id, participants, removed: { $ne: true } })

type Plan = Pick<CalEvent, 'type' | 'formId' | 'content'>

/**
 * Checks the permissions for planning or deleting an event. Planning an action, such as sending a form, needs the same
 * permission as doing it now. `before`: the stored event. Its form and voice message are not checked again.
 */
function permitPlanning(caller: Caller, { type, formId, content }: Plan, before?: Plan) {
  if (caller.role === 'client') return
  permittedAll(caller, findNeededPermissions({ plans: [{ type, formId }] }))
  if ((formId || type === 'programForm') && formId !== before?.formId) teamForm(teamOf(caller), formId)
  if (content && content.id !== before?.content?.id) ownFile(caller, 'VoiceNotes', content.id)
}

const refuseSent = ({ type, completed }: CalEvent) => {
  if (type === 'programMsg' && completed) refuse('messageSent')
}

/**
 * Call this after every change of an event. Plans the automatic action of the event, and updates the client's
 * compliance.
 */
function updateDependents(eventId: string) {
  const event = db.CalEvents.findOne(eventId)!
  planDelivery(event)
  recalculateComplianceClient(event.clientId)
}

const NOT_REMOVED = { removed: { $ne: true } }

export const publications = definePublications({
  allCalEventsPerClient: (caller, clientId, from, until) => eventsOf(caller, clientId, from, until),
  calEventsScheduleClient: (caller, clientId, from, until) =>
    eventsOf(caller, clientId || caller.client?._id, from, until),
  allRemindersPerClient(caller, clientId, from, until) {
    const client = db.Clients.findOne({ ...visibleClients(caller), _id: clientId }, AUDIENCE_FIELDS)
    if (!client) return {}
    return {
      Reminders: db.Reminders.find(
        { ...NOT_REMOVED, ...between(from, until), ...remindersFor(client) },
        OF_REMINDERS,
      ),
    }
  },
  getCalWorkout(caller, eventId) {
    const event = eventId ? db.CalEvents.findOne({ _id: eventId, ...shownEvents(caller) }) : undefined
    if (!event) return {}
    if (isVisibleClient(caller, event.clientId))
      return { CalEvents: asShown(caller, [event]), CommunityGroups: groupOfEvent(caller, event) }
    if (!isSharedWith(caller, event)) return {}
    return { CalEvents: db.CalEvents.find(event._id, SHARED_FIELDS).map(withoutOwnNotes) }
  },
})

/** The fields of a shared result that the other members of the group see. Comments are only for the trainer. */
const SHARED_FIELDS = selectFields([
  ...['clientId', 'type', 'title', 'day', 'date', 'completed', 'communityOriginName'],
  'calEventCommunityOrigin',
  ...['name', 'description', 'mode', 'exercises', 'images'].map(field => `workout.${field}`),
  ...['rpe', 'time', 'compliance'].map(figure => `workout.resultGeneral.${figure}`),
  ...['target', 'rpe'].map(figure => `resultCardio.${figure}`),
])

/** The fields of a client that decide which reminders the client sees. */
const AUDIENCE_FIELDS = {
  fields: {
    tags: 1,
    'subscriptionData.professionalId': 1,
    'subscriptionData.collaboratorId': 1,
  },
} as const

const isVisibleClient = (caller: Caller, clientId: string) =>
  db.Clients.find({ ...visibleClients(caller), _id: clientId }).length > 0

const eventsOf = (caller: Caller, clientId: string | undefined, from?: Date, until?: Date) =>
  clientId && isVisibleClient(caller, clientId)
    ? {
        CalEvents: asShown(
          caller,
          db.CalEvents.find({ clientId, ...shownEvents(caller), ...between(from, until) }),
        ),
      }
    : {}

/**
 * Returns the client. Throws if clients may not add such an event themselves: they can only add activities, and the
 * workouts and cardio tasks of a group.
 */
function checkOwnEvent(
  caller: Caller,
  { clientId, type }: Omit<NewCalEvent, 'calEventCommunityOrigin'>,
  postId?: string,
) {
  const isFromGroup = !!postId && (type === 'workout' || type === 'cardio')
  if (type !== 'registerActivity' && !isFromGroup) refuse('notAllowed')
  return ownClient(caller, clientId)
}

/** Returns the event. Throws if it was removed. */
export const findEvent = (eventId: string) =>
  db.CalEvents.findOne({ _id: eventId, ...NOT_REMOVED }) ?? refuse('notFound')

function ownActivity(caller: Caller, eventId: string) {
  const event = findEvent(eventId)
  ownClient(caller, event.clientId)
  return event.type === 'registerActivity' ? event : refuse('notAllowed')
}

/** Returns the event. Throws unless the caller's team has planned it, and the caller looks after the client. */
export function editableEvent(caller: Caller, eventId: string): CalEvent {
  const event = findEvent(eventId)
  permitEditing(caller, event)
  return event
}

export function permitEditing(caller: Caller, { clientId, professionalId }: CalEvent) {
  managedClient(caller, clientId)
  if (!membersOf(teamOf(caller)).includes(professionalId)) refuse('notAllowed')
}
