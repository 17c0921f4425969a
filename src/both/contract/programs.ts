import { z } from 'zod'
import { voiceNote } from './calEvents'
import { hasTooManyTasks, LONGEST_PROGRAM, MOST_TASKS_A_DAY, MOST_WEEKS } from '../sizes'
import {
  added,
  done,
  id,
  idOf,
  list,
  mentioned,
  method,
  moment,
  publication,
  text,
  TOO_MUCH,
  upTo,
  type Shape,
} from './define'
import { envelope, listOf, saved, versionRead } from './library'
import { sessionTypeCopy } from './sessionTypes'
import { plannedCopy } from './workouts'

const title = text(500)
const common = {
  /** Stays the same when the task is changed or moved. */
  id: text(100).optional(),
  title,
  updatedAt: moment.optional(),
}
const task = <const T extends string, S extends z.ZodRawShape>(type: T, fields: S) =>
  z.object({ ...common, type: z.literal(type), ...fields })

const address = text(2000)
const timeOfDay = text(5).regex(/^([01]\d|2[0-3]):[0-5]\d$/)
const hour = text(2).regex(/^(1?\d|2[0-3])$/)

/** Both begin like the event that comes of them. */
const begun = {
  removed: z.boolean().optional(),
  createtAt: moment.optional(),
  updatedAt: moment.optional(),
}
const session = z.object({
  ...begun,
  title,
  details: text().optional(),
  /** The professional id of the author. Whoever gives the program leads it. */
  owner: mentioned.optional(),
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
  /** What is watched, when the source is a video of the library. */
  video: z.object({ _id: mentioned, name: title, url: address }).optional(),
  categorySession: sessionTypeCopy.optional(),
})
const video = z.object({
  ...begun,
  type: z.literal('videoSession').optional(),
  /** The professional id of the author. */
  professionalId: mentioned.optional(),
  completed: z.boolean().optional(),
  title,
  url: address,
  description: text().optional(),
  videoSessionId: mentioned,
  /** For the client. */
  notes: text().optional(),
})

/** What a day of a program asks for. */
export const dayTask = z.discriminatedUnion('type', [
  task('workout', { workout: plannedCopy }),
  task('cardio', { activity: text(100), cardioText: text().optional() }),
  task('bodyStats', {}),
  task('bodyPhoto', {}),
  task('programMsg', { msgText: text().optional(), content: voiceNote.optional(), time: hour }),
  task('programForm', { formId: idOf('Forms'), time: hour }),
  task('videoSession', { video }),
  task('liveSession', { session }),
  /** Tells the name of the program that follows. */
  task('nextProgramStart', { cardioText: title.optional() }),
  /** So many days after the program's end. */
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
  /** What follows, and how many days before its start the trainer is told. */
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
  /** Lists leave the days out. */
  program: content.program.optional(),
  ...envelope,
})
export type Program = Shape<typeof programShape>

/** What the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
const start = added(programContent)
/** The minutes to add to the caller's local time to reach that of Greenwich. */
export const offset = z.number().min(-900).max(900)

export const methods = {
  /** Both store the program where the owner's settings want it: the answer tells where. */
  addProgramPrivate: method('team', [programContent], saved),
  addProgramToValidate: method('team', [programContent], saved),
  /** Without a `nextProgram` nothing follows any more. */
  updateProgram: method('team', [programContent, idOf('Programs'), start], saved),
  updateProgramReturnValidation: method('team', [programContent, idOf('Programs'), start], saved),
  /** Changes what still waits. */
  updateProgramToValidate: method('team', [programContent, idOf('ItemsToValidate'), start], done),
  validateProgram: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeProgram: method('team', [idOf('Programs'), versionRead], done),
  /** Gives the copy's id. */
  duplicateProgramWorkout: method('team', [idOf('Programs')], id),

  /** The program, the client, who asks, and the first day as a moment with its offset. */
  addProgramToClient: method(
    'team',
    [z.object({ _id: idOf('Programs') }), idOf('Clients'), text(64), moment, offset],
    done,
  ),
  /** Takes one assignment off a calendar, but for what is done. */
  removeProgramCalEventsToClient: method(
    'team',
    [idOf('Programs'), text(64), idOf('Clients'), z.literal(true)],
    done,
  ),
  /**
   * Stores the new version of a program and brings it to the calendars of those who follow it, from a day on. What
   * is done stays, and so does what has not changed or was adapted for one client. Answers as `programStaysFor`.
   */
  removeProgramToClient: method(
    'team',
    [programContent, idOf('Programs'), text(64), moment, offset, start],
    z.number(),
  ),
  /** The names of those for whom something of the program that is still to come was adapted. */
  programAdaptedFor: method('team', [idOf('Programs')], z.array(z.string())),
  /** How many clients of colleagues follow it: they keep the version that they have. */
  programStaysFor: method('team', [idOf('Programs')], z.number()),
  /** The names of those whose next program would overlap with this one if it had so many weeks. */
  programOverlapsFor: method('team', [idOf('Programs'), z.number()], z.array(z.string())),
}

export const publications = {
  /** Without a page only the names, with how long each program is and what follows. */
  allPrograms: listOf('Programs'),
  programById: publication('team', [z.object({ programId: idOf('Programs') })], ['Programs']),
  /** Whole programs: for a client those that were opened to the members of a group, without what is the team's. */
  getProgram: publication('signedIn', [list(idOf('Programs'), 100)], ['Programs']),
}
