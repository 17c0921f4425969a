import { z } from 'zod'
import {
  singleEdit,
  clientTags,
  memberId,
  members,
  ofSeries,
  seriesEdit,
  otherDates,
  participants,
  seriesId,
  title,
} from './agendaFields'
import { day, done, id, idOf, list, method, moment, text, type Shape } from './define'

/** The weekdays of the series, beginning with Sunday. true: the series includes this weekday. */
const recurrence = list(z.boolean().nullish(), 7).nullish()

/** Fields that meetings, reminders and private events have in common with sessions. */
const onAgenda = {
  /** The professional id of the person on whose agenda the item is. */
  owner: id,
  title: z.string(),
  details: z.string().optional(),
  /** Only for items that take the whole day. */
  day: day.optional(),
  date: moment,
  recurrence,
  removed: z.boolean().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
  ...ofSeries,
}

/** A meeting of the team. */
export const calEventProfShape = z.looseObject({
  _id: idOf('CalEventsProf'),
  ...onAgenda,
  /** In minutes. -1: the whole day. */
  duration: z.number(),
  /** The professional ids of the participants. `owner` is not in the list. */
  participants: z.array(z.string()).optional(),
  visibilityPublic: z.boolean().optional(),
  sessionType: z.enum(['online', 'face2face']).optional(),
  url: z.string().optional(),
  location: z.string().optional(),
  /** The id of the series, the same for all of its dates. */
  repeatEvent: z.string().optional(),
})
export type CalEventProf = Shape<typeof calEventProfShape>

export const reminderShape = z.looseObject({
  _id: idOf('Reminders'),
  ...onAgenda,
  /** In minutes. 0: the whole day. */
  duration: z.number(),
  allDay: z.boolean().optional(),
  /** The professional ids of the team members who are reminded. `owner` is always one of them. */
  professionals: z.array(z.string()),
  /** The clients who are reminded. With `inverseSearch`, all other clients are reminded instead. */
  participants: z.array(z.string()).optional(),
  inverseSearch: z.boolean().optional(),
  /** The ids of tags. Clients who have one of them are reminded, too. */
  clientsTag: z.array(z.string()).optional(),
  repeatReminder: z.string().optional(),
})
export type Reminder = Shape<typeof reminderShape>

export const privateEventShape = z.looseObject({
  _id: idOf('PrivateEvents'),
  ...onAgenda,
  duration: z.number(),
  /** "bussy": colleagues only see that the time is taken. Otherwise they see the title. */
  publicName: z.string().optional(),
  location: z.string().optional(),
  /**
   * The professional id of a colleague who created the event in the agenda of `owner`. Deleted when `owner` changes the
   * event.
   */
  madeBy: z.string().optional(),
  repeatPrivateEvent: z.string().optional(),
})
export type PrivateEvent = Shape<typeof privateEventShape>

const start = {
  recurrence,
  /** Only for items that take the whole day. The day is the same in every time zone. */
  day: day.optional(),
  date: moment,
  duration: z
    .number()
    .min(0)
    .max(24 * 60),
}

const newCalEventProf = z.object({
  title,
  details: text().optional(),
  ...start,
  duration: start.duration.or(z.literal(-1)),
  participants: members.optional(),
  visibilityPublic: z.boolean().optional(),
  sessionType: z.enum(['online', 'face2face']).optional(),
  url: text(2000).optional(),
  location: title.optional(),
  repeatEvent: seriesId.optional(),
})
const newReminder = z.object({
  title,
  details: text().optional(),
  ...start,
  allDay: z.boolean().optional(),
  owner: memberId.optional(),
  professionals: members.optional(),
  participants: participants.optional(),
  repeatReminder: seriesId.optional(),
})
const newPrivateEvent = z.object({
  title,
  details: text().optional(),
  ...start,
  owner: memberId.optional(),
  publicName: title.optional(),
  location: title.optional(),
  repeatPrivateEvent: seriesId.optional(),
})

export const methods = {
  /** Creates a meeting, and returns its id. The second argument is the person on whose agenda the meeting is. */
  createCalEventProf: method('team', [newCalEventProf, memberId.optional(), otherDates], id),
  editCalEventProf: method(
    'team',
    [
      z.object({
        calEventProfId: idOf('CalEventsProf'),
        calEventProf: newCalEventProf.partial().extend({ owner: memberId.optional() }),
        ...singleEdit,
      }),
    ],
    done,
  ),
  editRecurrentCalEventProf: method(
    'team',
    [
      z.object({
        calEventProfId: idOf('CalEventsProf'),
        calEventProfRepeat: seriesId,
        calEventProfUpdated: newCalEventProf.partial().extend({ owner: memberId.optional() }),
        ...seriesEdit,
      }),
    ],
    done,
  ),
  deleteCalEventProf: method('team', [idOf('CalEventsProf'), seriesId.optional()], done),

  /**
   * Creates a reminder, and returns its id. `inverseSearch`: for all clients except `participants`. `clientsTag`: for
   * clients with one of these tags.
   */
  createReminder: method(
    'team',
    [
      z.object({
        reminder: newReminder,
        inverseSearch: z.boolean().optional(),
        clientsTag: clientTags.optional(),
      }),
      otherDates,
    ],
    id,
  ),
  editReminder: method(
    'team',
    [
      z.object({
        reminder: newReminder
          .partial()
          .extend({ _id: idOf('Reminders'), inverseSearch: z.boolean().optional() }),
        _clientsTag: clientTags.optional(),
        fromPreview: z.boolean().optional(),
        ...singleEdit,
      }),
    ],
    done,
  ),
  editRecurrentReminder: method(
    'team',
    [
      z.object({
        reminderId: idOf('Reminders'),
        reminderRepeat: seriesId,
        reminderUpdated: newReminder.partial().extend({ inverseSearch: z.boolean().optional() }),
        _clientsTag: clientTags.optional(),
        ...seriesEdit,
      }),
    ],
    done,
  ),
  deleteReminders: method('team', [idOf('Reminders'), seriesId.optional()], done),

  createPrivateEvent: method('team', [newPrivateEvent, otherDates], id),
  editPrivateEvent: method(
    'team',
    [
      z.object({
        privateEvent: newPrivateEvent.partial().extend({ _id: idOf('PrivateEvents') }),
        ...singleEdit,
      }),
    ],
    done,
  ),
  editRecurrentPrivateEvent: method(
    'team',
    [
      z.object({
        privateEventId: idOf('PrivateEvents'),
        privateEventRepeat: seriesId,
        privateEventUpdated: newPrivateEvent.partial(),
        ...seriesEdit,
      }),
    ],
    done,
  ),
  deletePrivateEvent: method('team', [idOf('PrivateEvents'), seriesId.optional()], done),
}
