import { z } from 'zod'
import { BURNT_ENERGY, isWithin, KILOMETRES } from '../bounds'
import { LONGEST_WORKOUT } from '../sizes'
import {
  added,
  day,
  done,
  id,
  idOf,
  list,
  mentioned,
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

/** What stands on a client's calendar. */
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

/** Those that stand there by themselves; the others follow from a session, or from a program. */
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

/** What a client reports of cardio, live and video sessions, as typed. */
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
  /** Of the file in `VoiceNotes`, which the sender has uploaded. */
  id: mentioned,
  /** As 02:35. */
  duration: text(20),
})
export type VoiceNote = Shape<typeof voiceNote>

/** Of an activity that the client has noted. */
const activity = {
  details: text().optional(),
  distance: typed,
  timeHour: typed,
  timeMinute: typed,
  timeSecond: typed,
  calories: typed,
  effort: typed,
}

/** The copy of a session, or an activity that the client has noted. */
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
  /** Clients can book it. */
  public: z.boolean().optional(),
  limit: typed,
  participants: z.array(z.string()).optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})

export const calEventShape = z.looseObject({
  _id: idOf('CalEvents'),
  clientId: id,
  /** Whoever has put it there. */
  professionalId: id,
  /** The client has planned it alone. */
  byClient: z.boolean().optional(),
  /** Of a message: whoever has changed its words since. */
  writtenBy: z.string().optional(),
  type: z.enum(CAL_EVENT_TYPES),
  title: z.string(),
  /** What it is planned for, unless it has an hour, as sessions and messages have. */
  day: day.optional(),
  /** The hour, or else a moment that stands for the day: its noon, where that is on the same day for everybody. */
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
  /** The program that has brought it. */
  programOrigin: z.string().optional(),
  /** Which of the client's programs it belongs to. */
  idClientProgram: z.string().optional(),
  programTask: z
    .looseObject({
      id: z.string(),
      /** The version of the task, and for when it was planned. */
      updatedAt: moment.optional(),
      date: moment,
      /** Of older ones, the same as below. */
      adapted: z.boolean().optional(),
    })
    .optional(),
  /** Of what came with a program, or from a group: somebody has changed it for this client. */
  adapted: z.boolean().optional(),
  /** The ids of the task and of the post that it stood for until it was taken off the calendar together with them. */
  formerTask: z.string().optional(),
  formerPost: z.string().optional(),
  /** Of a next program that is announced. */
  nextProgramId: z.string().optional(),
  /** Of an archiving: so many days later. */
  days: z.string().optional(),
  calEventCommunityOrigin: z.string().optional(),
  calEventCommunityGroup: z.string().optional(),
  communityOriginName: z.string().optional(),
  /** Of the group's post: whether members may share their results. */
  clientPublications: z.boolean().optional(),

  resultCardio: cardioResult.optional(),
  /** Of a body check, and of progress photos. */
  result: checkShape.optional(),
  photo: photoSetShape.optional(),
  shareWithGroup: z.boolean().optional(),
  completedByProfessional: z.boolean().optional(),
})
export type CalEvent = Shape<typeof calEventShape>

/** What somebody plans, and can change later on. */
const content = {
  title: text(500),
  day: day.optional(),
  date: moment,
  workout: upTo(LONGEST_WORKOUT, plannedCopy).optional(),
  activity: text(100).optional(),
  cardioText: text().optional(),
  videoSessionId: mentioned.optional(),
  url: text(2000).optional(),
  description: text().optional(),
  notes: text().optional(),
  msgText: text().optional(),
  content: voiceNote.optional(),
  formId: idOf('Forms').optional(),
}
/** Of a whole event this is taken; the rest stays as it is stored. */
export const editedCalEvent = z.object(content)
export type EditedCalEvent = Shape<typeof editedCalEvent>
/** What the page sends of a new one; the server knows by itself who calls, when, and what is done. */
export const newCalEvent = z.object({
  ...content,
  type: z.enum(PLANNED),
  clientId: idOf('Clients'),
  professionalId: mentioned.optional(),
  completed: z.boolean().optional(),
  payload: z
    .object(activity)
    .refine(({ distance, calories }) => isWithin(KILOMETRES)(distance) && isWithin(BURNT_ENERGY)(calories))
    .optional(),
  text: text(0).optional(),
  /** The post of a group that a client takes over. */
  calEventCommunityOrigin: idOf('CalEventsCommunity').optional(),
})
export type NewCalEvent = Shape<typeof newCalEvent>

const from = moment.optional()
const until = moment.optional()

export const methods = {
  /** Gives the new event's id. */
  addEventToClient: method('signedIn', [newCalEvent], id),
  /** Each of them on all these days, or none. */
  addEventsOnDays: method(
    'team',
    [
      list(newCalEvent.omit({ day: true, date: true, calEventCommunityOrigin: true }), 10),
      list(newCalEvent.pick({ day: true, date: true }), 400),
    ],
    done,
  ),
  /**
   * The event as it shall be, its id, and the event that the edit began with: a field that was left out
   * disappears, while results stay, and whose event it is.
   */
  updateEventToClient: method('team', [editedCalEvent, idOf('CalEvents'), added(editedCalEvent)], done),
  removeEventToClient: method('signedIn', [z.object({ _id: idOf('CalEvents') })], done),
}

export const publications = {
  /** What stands on a client's calendar from one moment until another. */
  allCalEventsPerClient: publication('team', [idOf('Clients'), from, until], ['CalEvents']),
  /** The same for the client, whose own id may be left empty. */
  calEventsScheduleClient: publication(
    'signedIn',
    [idOf('Clients').or(z.literal('')).optional(), from, until],
    ['CalEvents'],
  ),
  /** What the client is reminded of, from one moment until another. */
  allRemindersPerClient: publication('team', [idOf('Clients'), added(moment), added(moment)], ['Reminders']),
  /** Together with the group that it comes from, as long as the caller belongs there. */
  getCalWorkout: publication('signedIn', [idOf('CalEvents').optional()], ['CalEvents', 'CommunityGroups']),
}
