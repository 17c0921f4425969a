import { z } from 'zod'
import { voiceNote } from './calEvents'
import { hasTooManyTasks, LONGEST_PROGRAM, MOST_TASKS_A_DAY, MOST_WEEKS } from '../sizes'
import {
  addedLater,
  done,
  id,
  idOf,
  list,
  referenceId,
  method,
  moment,
  publication,
  text,
  TOO_MUCH,
  upTo,
  type Shape,
} from './define'
import { itemFields, listOf, saved, versionRead } from './library'
import { sessionTypeCopy } from './sessionTypes'
import { plannedCopy } from './workouts'

const title = text(500)
const common = {
  /** The id stays the same when the task is changed or moved. */
  id: text(100).optional(),
  /** For a workout, always the same as `workout.name`. */
  title,
  updatedAt: moment.optional(),
}
const task = <const T extends string, S extends z.ZodRawShape>(type: T, fields: S) =>
  z.object({ ...common, type: z.literal(type), ...fields })

const address = text(2000)
const timeOfDay = text(5).regex(/^([01]\d|2[0-3]):[0-5]\d$/)
const hour = text(2).regex(/^(1?\d|2[0-3])$/)

/** Fields that sessions and videos have in common with calendar events. */
const eventFields = {
  removed: z.boolean().optional(),
  createtAt: moment.optional(),
  updatedAt: moment.optional(),
}
const session = z.object({
  ...eventFields,
  title,
  details: text().optional(),
  /** The professional id of the author. The session will be led by the person who gives the program to a client. */
  owner: referenceId.optional(),
  /** The time of day, as HH:mm. */
  date: timeOfDay,
  /** In minutes. */
  duration: z
    .number()
    .positive()
    .max(24 * 60),
  joinURL: address.optional(),
  sessionType: z.enum(['online', 'face2face']),
  source: text(20).optional(),
  /** The video of the library, if the session is a video. */
  video: z.object({ _id: referenceId, name: title, url: address }).optional(),
  categorySession: sessionTypeCopy.optional(),
})
const video = z.object({
  ...eventFields,
  type: z.literal('videoSession').optional(),
  /** The professional id of the author. */
  professionalId: referenceId.optional(),
  completed: z.boolean().optional(),
  title,
  url: address,
  description: text().optional(),
  videoSessionId: referenceId,
  /** Notes for the client. */
  notes: text().optional(),
})

/** A task on a day of a program. */
export const dayTask = z.discriminatedUnion('type', [
  task('workout', { workout: plannedCopy }),
  task('cardio', { activity: text(100), cardioText: text().optional() }),
  task('bodyStats', {}),
  task('bodyPhoto', {}),
  task('programMsg', { msgText: text().optional(), content: voiceNote.optional(), time: hour }),
  task('programForm', { formId: idOf('Forms'), time: hour }),
  task('videoSession', { video }),
  task('liveSession', { session }),
  /** `cardioText` is the name of the program that follows. */
  task('nextProgramStart', { cardioText: title.optional() }),
  /** The client is archived `days` days after the end of the program. */
  task('archiveClient', { days: text(4).regex(/^\d{1,4}$/) }),
])
export type DayTask = Shape<typeof dayTask>
export type DayTaskOf<T extends DayTask['type']> = Extract<DayTask, { type: T }>

const week = z.object({
  weekNumber: z.number(),
  weekDays: z
    .array(z.object({ dayNumber: z.number(), dayTasks: list(dayTask, MOST_TASKS_A_DAY) }))
    .min(1)
    .max(7),
})

const content = {
  name: text(200),
  description: text(),
  weeksCounter: z.number(),
  program: z.object({ weeks: list(week, MOST_WEEKS) }),
  /**
   * The next program of the clients who follow this program. The server adds the next program to their calendars
   * `daysBefore` days before its first day.
   */
  nextProgram: z
    .object({
      nextProgramId: idOf('Programs'),
      startDate: z.literal('daysBeforeProg'),
      daysBefore: z.number().int().min(1).max(7),
    })
    .optional(),
}
const programContent = upTo(
  LONGEST_PROGRAM,
  z.object(content).refine(({ program }) => !hasTooManyTasks(program.weeks), TOO_MUCH),
)
export type ProgramContent = Shape<typeof programContent>
export const programShape = z.looseObject({
  _id: idOf('Programs'),
  ...content,
  /** Missing in lists of programs. */
  program: content.program.optional(),
  ...itemFields,
})
export type Program = Shape<typeof programShape>

/** The program as it was when the user began to edit it. Needed to merge changes by other users. */
const start = addedLater(programContent)
/** The offset of the user's time zone: the minutes to add to the local time to get UTC. */
export const offset = z.number().min(-900).max(900)

export const methods = {
  /** Both methods save the program in the library or, if the owner has to approve it, submit it for approval. */
  addProgramPrivate: method('team', [programContent], saved),
  addProgramToValidate: method('team', [programContent], saved),
  /** If the content has no `nextProgram`, the stored `nextProgram` is removed. */
  updateProgram: method('team', [programContent, idOf('Programs'), start], saved),
  updateProgramReturnValidation: method('team', [programContent, idOf('Programs'), start], saved),
  /** Changes a program that waits for approval. */
  updateProgramToValidate: method('team', [programContent, idOf('ItemsToValidate'), start], done),
  validateProgram: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeProgram: method('team', [idOf('Programs'), versionRead], done),
  /** Returns the id of the copy. */
  duplicateProgramWorkout: method('team', [idOf('Programs')], id),

  /**
   * Adds a program to a client's calendar. Arguments: the program, the client, the user, and the first day, as a moment
   * and the offset of the time zone.
   */
  addProgramToClient: method(
    'team',
    [z.object({ _id: idOf('Programs') }), idOf('Clients'), text(64), moment, offset],
    done,
  ),
  /**
   * Removes a program from a client's calendar, except completed tasks. The second argument is `idClientProgram`, which
   * identifies the assignment.
   */
  removeProgramCalEventsToClient: method(
    'team',
    [idOf('Programs'), text(64), idOf('Clients'), z.literal(true)],
    done,
  ),
  /**
   * Despite its name, removes nothing. Saves a program and, from the given day on, updates the calendars of the clients
   * who follow it. Tasks that are completed or adapted for a client stay as they are. Returns the number of clients who
   * keep the old version because they are only assigned to colleagues.
   */
  removeProgramToClient: method(
    'team',
    [programContent, idOf('Programs'), text(64), moment, offset, start],
    z.number(),
  ),
  /** Returns the names of the clients for whom a future task of the program was adapted. */
  programAdaptedFor: method('team', [idOf('Programs')], z.array(z.string())),
  /**
   * Returns the number of the program's clients who are only assigned to colleagues. If the caller changes the program,
   * these clients keep the old version.
   */
  programStaysFor: method('team', [idOf('Programs')], z.number()),
  /**
   * Returns the names of the clients whose next program would overlap with this program if it had the given number of
   * weeks.
   */
  programOverlapsFor: method('team', [idOf('Programs'), z.number()], z.array(z.string())),
}

export const publications = {
  /**
   * One page of the programs in the library. Without an argument, all programs, but only the name, the number of weeks
   * and the next program.
   */
  allPrograms: listOf('Programs'),
  programById: publication('team', [z.object({ programId: idOf('Programs') })], ['Programs']),
  /**
   * Programs with their weeks. Clients only get the programs that members of their groups may open. Tasks that only the
   * team sees are left out for them.
   */
  getProgram: publication('signedIn', [list(idOf('Programs'), 100)], ['Programs']),
}
