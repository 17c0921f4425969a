import { z } from 'zod'
import { BURNT_ENERGY, isWithin, KILOMETRES } from '../bounds'
import { LONGEST_WORKOUT } from '../sizes'
import {
  addedLater,
  day,
  done,
  id,
  idOf,
  list,
  referenceId,
  method,
  moment,
  publication,
  text,
  upTo,
  type Shape,
} from './define'
import { checkShape, photoSetShape } from './evolution'
import { sessionTypeCopy } from './sessionTypes'
import { plannedCopy, workoutCopy } from './workouts'

/** The types of events on a client's calendar. */
export const CAL_EVENT_TYPES = [
  'workout',
  'cardio',
  'bodyStats',
  'bodyPhoto',
  'liveSession',
  'videoSession',
  'registerActivity',
  'programMsg',
  'programForm',
  'nextProgramStart',
  'archiveClient',
] as const
export type CalEventType = (typeof CAL_EVENT_TYPES)[number]

/** The types of events that users can plan directly. The others are created by a session or by a program. */
const PLANNED = [
  'workout',
  'cardio',
  'bodyStats',
  'bodyPhoto',
  'videoSession',
  'registerActivity',
  'programMsg',
  'programForm',
] as const satisfies CalEventType[]

const typed = z.union([text(20), z.number()]).optional()

/** The result of cardio, of a live session or of a video session. Numbers are as the client typed them. */
export const cardioResult = z.object({
  target: z
    .object({
      distance: typed,
      calories: typed,
      time: z.object({ hours: typed, minutes: typed, seconds: typed }).optional(),
    })
    .optional(),
  comments: text().optional(),
  rpe: typed,
})

export const voiceNote = z.object({
  type: z.literal('audio'),
  /** The id of the file in `VoiceNotes`, which the sender has uploaded. */
  id: referenceId,
  /** Minutes and seconds, such as "02:35". */
  duration: text(20),
})
export type VoiceNote = Shape<typeof voiceNote>

/** An activity that the client has entered. */
const activity = {
  details: text().optional(),
  distance: typed,
  timeHour: typed,
  timeMinute: typed,
  timeSecond: typed,
  calories: typed,
  effort: typed,
}

/** For `liveSession`: a copy of the session. For `registerActivity`: the activity that the client has entered. */
const payload = z.looseObject({
  ...activity,
  _id: z.string().optional(),
  title: z.string().optional(),
  date: moment.optional(),
  /** In minutes. */
  duration: z.number().optional(),
  sessionType: z.enum(['online', 'face2face']).optional(),
  categorySession: sessionTypeCopy.optional(),
  joinURL: z.string().optional(),
  location: z.string().optional(),
  source: z.string().optional(),
  owner: z.string().optional(),
  /** Whether clients can book the session. */
  public: z.boolean().optional(),
  limit: typed,
  participants: z.array(z.string()).optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})

export const calEventShape = z.looseObject({
  _id: idOf('CalEvents'),
  clientId: id,
  /** The professional who planned the event. For events that clients add themselves: the owner of the team. */
  professionalId: id,
  /** Whether the client has added the event from a post of a group. */
  byClient: z.boolean().optional(),
  /** For a message: the professional who has last changed the text. */
  writtenBy: z.string().optional(),
  type: z.enum(CAL_EVENT_TYPES),
  title: z.string(),
  /** The planned day. Missing for sessions and messages, which have a time instead. */
  day: day.optional(),
  /** The time of the event. If the event has a `day`, this is a moment on that day, usually noon. */
  date: moment,
  completed: z.boolean(),
  removed: z.boolean().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),

  workout: workoutCopy.optional(),
  activity: z.string().optional(),
  cardioText: z.string().optional(),
  payload: payload.optional(),
  videoSessionId: z.string().optional(),
  url: z.string().optional(),
  description: z.string().optional(),
  notes: z.string().optional(),
  msgText: z.string().optional(),
  content: voiceNote.optional(),
  formId: z.string().optional(),
  /** The id of the program from which the event comes. */
  programOrigin: z.string().optional(),
  /** Identifies the assignment of the program to the client: see `programs` of the client. */
  idClientProgram: z.string().optional(),
  programTask: z
    .looseObject({
      id: z.string(),
      /** When the task was last changed in the program. Identifies the version of the task. */
      updatedAt: moment.optional(),
      /** The date for which the program has planned the task. */
      date: moment,
      /** Only in older events. Newer events have `adapted` outside of `programTask`. */
      adapted: z.boolean().optional(),
    })
    .optional(),
  /** Whether the event comes from a program or a group, and was changed for this client. */
  adapted: z.boolean().optional(),
  /**
   * Only for events that were removed because their program task or group post was removed: the id of this task or
   * post. If the client gets the same task again, the server recognizes the task by this id.
   */
  formerTask: z.string().optional(),
  formerPost: z.string().optional(),
  /** For `nextProgramStart`: the program that will follow. */
  nextProgramId: z.string().optional(),
  /** For `archiveClient`: how many days after the end of the program the client is archived. */
  days: z.string().optional(),
  calEventCommunityOrigin: z.string().optional(),
  calEventCommunityGroup: z.string().optional(),
  communityOriginName: z.string().optional(),
  /** For events that come from a group: whether the members of the group may share their results. */
  clientPublications: z.boolean().optional(),

  resultCardio: cardioResult.optional(),
  /** The result of body measurements. `photo` has the progress photos. */
  result: checkShape.optional(),
  photo: photoSetShape.optional(),
  shareWithGroup: z.boolean().optional(),
  completedByProfessional: z.boolean().optional(),
})
export type CalEvent = Shape<typeof calEventShape>

/** The fields of an event that users can set and change. */
const content = {
  title: text(500),
  day: day.optional(),
  date: moment,
  workout: upTo(LONGEST_WORKOUT, plannedCopy).optional(),
  activity: text(100).optional(),
  cardioText: text().optional(),
  videoSessionId: referenceId.optional(),
  url: text(2000).optional(),
  description: text().optional(),
  notes: text().optional(),
  msgText: text().optional(),
  content: voiceNote.optional(),
  formId: idOf('Forms').optional(),
}
/** The server reads only these fields of an edited event. */
export const editedCalEvent = z.object(content)
export type EditedCalEvent = Shape<typeof editedCalEvent>
/**
 * A new event, as the page sends it. The server sets the author, the time of creation, and whether the event is
 * completed.
 */
export const newCalEvent = z.object({
  ...content,
  type: z.enum(PLANNED),
  clientId: idOf('Clients'),
  professionalId: referenceId.optional(),
  completed: z.boolean().optional(),
  payload: z
    .object(activity)
    .refine(({ distance, calories }) => isWithin(KILOMETRES)(distance) && isWithin(BURNT_ENERGY)(calories))
    .optional(),
  text: text(0).optional(),
  /** The id of a group's post, if the client adds this post to the calendar. */
  calEventCommunityOrigin: idOf('CalEventsCommunity').optional(),
})
export type NewCalEvent = Shape<typeof newCalEvent>

const from = moment.optional()
const until = moment.optional()

export const methods = {
  /** Returns the id of the new event. */
  addEventToClient: method('signedIn', [newCalEvent], id),
  /** Adds each event on each of the days. Either all are added, or none. */
  addEventsOnDays: method(
    'team',
    [
      list(newCalEvent.omit({ day: true, date: true, calEventCommunityOrigin: true }), 10),
      list(newCalEvent.pick({ day: true, date: true }), 400),
    ],
    done,
  ),
  /**
   * Changes an event. Arguments: the edited event, its id, and the event as it was when the user began to edit it.
   * Fields that are missing in the edited event are deleted. The client's results stay unchanged.
   */
  updateEventToClient: method('team', [editedCalEvent, idOf('CalEvents'), addedLater(editedCalEvent)], done),
  removeEventToClient: method('signedIn', [z.object({ _id: idOf('CalEvents') })], done),
}

export const publications = {
  /** The events on a client's calendar between two moments. */
  allCalEventsPerClient: publication('team', [idOf('Clients'), from, until], ['CalEvents']),
  /** Like `allCalEventsPerClient`, but clients can use it, too. They can leave the id empty to get their own events. */
  calEventsScheduleClient: publication(
    'signedIn',
    [idOf('Clients').or(z.literal('')).optional(), from, until],
    ['CalEvents'],
  ),
  /** The reminders for a client between two moments. */
  allRemindersPerClient: publication(
    'team',
    [idOf('Clients'), addedLater(moment), addedLater(moment)],
    ['Reminders'],
  ),
  /** An event. If the event comes from a group of the caller, the group is sent, too. */
  getCalWorkout: publication('signedIn', [idOf('CalEvents').optional()], ['CalEvents', 'CommunityGroups']),
}
