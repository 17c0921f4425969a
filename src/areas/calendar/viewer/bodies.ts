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

/** The component that shows the details of each kind of event. Other kinds have only a title and a day. */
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
