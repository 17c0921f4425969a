import type { Component } from 'vue'
import type { CalEventType } from '@/both/contract/calEvents'
import ActivityBody from './ActivityBody.vue'
import BodyPhotoBody from './BodyPhotoBody.vue'
import BodyStatsBody from './BodyStatsBody.vue'
import CardioBody from './CardioBody.vue'
import FormBody from './FormBody.vue'
import MessageBody from './MessageBody.vue'
import NextProgramBody from './NextProgramBody.vue'
import SessionBody from './SessionBody.vue'
import VideoBody from './VideoBody.vue'
import WorkoutBody from './WorkoutBody.vue'

/** What the viewer shows of each kind of event; the others have their title and day alone. */
export const bodies: Partial<Record<CalEventType, Component>> = {
  workout: WorkoutBody,
  cardio: CardioBody,
  bodyStats: BodyStatsBody,
  bodyPhoto: BodyPhotoBody,
  registerActivity: ActivityBody,
  programMsg: MessageBody,
  programForm: FormBody,
  liveSession: SessionBody,
  videoSession: VideoBody,
  nextProgramStart: NextProgramBody,
}

/** What can be changed before it is done. */
export const EDITABLE: readonly CalEventType[] = [
  'workout',
  'cardio',
  'videoSession',
  'programMsg',
  'programForm',
]
