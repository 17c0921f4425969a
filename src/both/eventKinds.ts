import type { CalEventType } from './contract/calEvents'

type Duty = 'training' | 'session' | 'progress' | 'answers' | 'nothing'

/** What clients have to do for each type of event. This decides where the event is shown, counted and completed. */
const DUTIES: Record<CalEventType, Duty> = {
  workout: 'training',
  cardio: 'training',
  videoSession: 'training',
  liveSession: 'session',
  bodyStats: 'progress',
  bodyPhoto: 'progress',
  programForm: 'answers',
  registerActivity: 'nothing',
  programMsg: 'nothing',
  nextProgramStart: 'nothing',
  archiveClient: 'nothing',
}

export const eventTypesFor = (...wanted: readonly Duty[]) =>
  (Object.keys(DUTIES) as CalEventType[]).filter(type => wanted.includes(DUTIES[type]))
