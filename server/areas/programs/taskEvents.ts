import type { CalEvent } from '@/both/contract/calEvents'
import type { DayTask, DayTaskOf, Program } from '@/both/contract/programs'

/**
 * The tasks that are stored as events on the calendar. Live sessions are stored in `LiveSessions`, and their events are
 * created from there.
 */
export type PlannedTask = Exclude<DayTask, { type: 'liveSession' }>
type Content = Partial<CalEvent>
type ContentOf = { [T in PlannedTask['type']]: (task: DayTaskOf<T>, program: Program) => Content }

const contentOf: ContentOf = {
  workout: ({ workout }) => ({ workout }),
  cardio: ({ activity, cardioText }) => ({ activity, cardioText }),
  bodyStats: () => ({}),
  bodyPhoto: () => ({}),
  programMsg: ({ msgText, content }) => (content ? { content } : { msgText }),
  programForm: ({ formId }) => ({ formId }),
  videoSession: ({ video: { videoSessionId, url, description, notes } }) => ({
    videoSessionId,
    url,
    description,
    ...(notes && { notes }),
  }),
  nextProgramStart: ({ cardioText }, { nextProgram }) => ({
    cardioText,
    nextProgramId: nextProgram?.nextProgramId,
  }),
  archiveClient: ({ days }) => ({ days }),
}

export const eventOf = (task: PlannedTask, program: Program) => {
  const content = contentOf[task.type] as (task: PlannedTask, program: Program) => Content
  return { type: task.type, title: task.title, ...content(task, program) }
}
