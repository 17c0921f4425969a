import type { CalEventType } from './contract/calEvents'

type Asked = 'training' | 'session' | 'progress' | 'answers' | 'nothing'

/** What each kind of event asks of clients. From it follows where it is shown, counted and closed. */
const ASKED: Record<CalEventType, Asked> = {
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

export const eventsAskingFor = (...wanted: readonly Asked[]) =>
  (Object.keys(ASKED) as CalEventType[]).filter(type => wanted.includes(ASKED[type]))
