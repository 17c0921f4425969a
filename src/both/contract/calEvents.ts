import { z } from 'zod'
import { done, id, idOf, list, method, MOST_CLIENTS, publication, type Shape } from './define'
import { checkShape, photoSetShape } from './evolution'
import { sessionTypeCopy } from './sessionTypes'
import { workoutCopy } from './workouts'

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

const typed = z.union([z.string(), z.number()]).optional()

/** What a client reports of cardio, live and video sessions, as typed. */
export const cardioResult = z.looseObject({
  target: z
    .looseObject({
      distance: typed,
      calories: typed,
      time: z.looseObject({ hours: typed, minutes: typed, seconds: typed }).optional(),
    })
    .optional(),
  comments: z.string().optional(),
  rpe: typed,
})
export type CardioResult = Shape<typeof cardioResult>

export const voiceNote = z.looseObject({
  type: z.literal('audio'),
  /** Of the file in `VoiceNotes`. */
  id: z.string(),
  /** As 02:35. */
  duration: z.string(),
})
export type VoiceNote = Shape<typeof voiceNote>

/** The copy of a session, or an activity that the client has noted. */
const payload = z.looseObject({
  _id: z.string().optional(),
  title: z.string().optional(),
  details: z.string().optional(),
  date: z.date().optional(),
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
  participants: list(z.string(), MOST_CLIENTS).optional(),
  distance: typed,
  timeHour: typed,
  timeMinute: typed,
  timeSecond: typed,
  calories: typed,
  effort: typed,
})

export const calEventShape = z.looseObject({
  _id: idOf('CalEvents'),
  clientId: id,
  /** Whoever has put it there. */
  professionalId: id,
  type: z.enum(CAL_EVENT_TYPES),
  title: z.string(),
  /** Tasks of a day lie at noon; sessions and messages have their hour. */
  date: z.date(),
  completed: z.boolean(),
  removed: z.boolean().optional(),
  createdAt: z.date().optional(),
  updatedAt: z.date().optional(),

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
  /** The task of the program, in its version of then, and for when it was planned. */
  programTask: z.looseObject({ id: z.string(), updatedAt: z.date().optional(), date: z.date() }).optional(),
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

const {
  clientId: _clientId,
  professionalId: _professionalId,
  ...content
} = calEventShape.omit({ _id: true }).shape
/** What the page sends of a new one; the server knows by itself who calls, and when. */
export const newCalEvent = z.looseObject({
  ...content,
  clientId: idOf('Clients'),
  professionalId: id.optional(),
  completed: z.boolean().optional(),
})
export type NewCalEvent = Shape<typeof newCalEvent>

const from = z.date().optional()
const until = z.date().optional()

export const methods = {
  /** Gives the new event's id. */
  addEventToClient: method('signedIn', [newCalEvent], id),
  /**
   * The event as it shall be, its id, and the event that the edit began with: a field that was left out
   * disappears, while results stay, and whose event it is.
   */
  updateEventToClient: method('team', [calEventShape, idOf('CalEvents'), calEventShape.optional()], done),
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
  allRemindersPerClient: publication('team', [idOf('Clients'), z.date(), z.date()], ['Reminders']),
  getCalWorkout: publication('signedIn', [idOf('CalEvents').optional()], ['CalEvents']),
}
