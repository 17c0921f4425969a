import { computed, shallowRef } from 'vue'
import { letSleep, stayAwake } from '@/core/phoneApp'
import { openDialog } from '@/kit/dialogs'
import { t } from '@/i18n'
import { confirm, say } from '@/kit/messages'
import { allowSound, playSound } from '@/kit/sounds'
import {
  elapsedOf,
  pause,
  positionOf,
  resume,
  resumeQuietly,
  skipPreparation,
  soundBetween,
  timeOf,
  type Intervals,
  type Time,
  type Timer,
  type Tool,
} from './course'
import { rememberIntervals, rememberTime } from './recentTimes'

declare module '@/kit/dialogs' {
  interface Dialogs {
    workoutCrono: true
  }
}

/** The one tool in use, if any. The dialog and the strip show it and drive it; it runs on without either. */
export const timer = shallowRef<Timer>()
const now = shallowRef(0)
export const position = computed(() => timer.value && positionOf(timer.value, now.value))
export const isTicking = computed(
  () =>
    !!position.value && !position.value.isPaused && !['prepare', 'finished'].includes(position.value.phase),
)

/** Hidden by hand, it stays away until it is asked for or another tool comes into use. */
export const stripIsHidden = shallowRef(false)
/** The tool that the dialog shows. */
export const shownTool = shallowRef<Tool>('chronometer')

let heardUntil = 0
let waiting: ReturnType<typeof setTimeout> | undefined
/** What the strip has started is not remembered. */
let isRemembered = true

const remember = (finished: Timer) => {
  if (finished.tool === 'timer' && isRemembered) rememberTime(finished.time)
  if (finished.tool === 'interval') rememberIntervals(finished.intervals)
}

const PHASES = { prepare: 'GETREADY', work: 'WORK', rest: 'REST', finished: 'OVER' } as const
let toldPhase: string | undefined
/** Once for each, for whoever watches no clock. */
const tellPhase = () => {
  const phase = position.value?.phase
  if (phase === toldPhase) return
  toldPhase = phase
  if (phase && phase in PHASES) say(t(`modals.workoutCrono.${PHASES[phase as keyof typeof PHASES]}`))
}

const beat = () => {
  clearTimeout(waiting)
  now.value = Date.now()
  tellPhase()
  const { value: running } = timer
  if (!running || running.pausedAt !== undefined) return
  const elapsed = elapsedOf(running, now.value)
  const sound = soundBetween(running, heardUntil, elapsed)
  heardUntil = elapsed
  if (sound) playSound(sound)
  if (sound === 'bell') remember(running)
  if (position.value?.phase !== 'finished') waiting = setTimeout(beat, 1005 - (elapsed % 1000))
}

const put = (next: Timer | undefined) => {
  if (next?.tool !== timer.value?.tool) stripIsHidden.value = false
  timer.value = next
  heardUntil = next ? elapsedOf(next, Date.now()) : 0
  document.removeEventListener('visibilitychange', beat)
  if (next) document.addEventListener('visibilitychange', beat)
  beat()
}

/** Phones grant sound and a lit screen within a tap alone: whatever starts or resumes takes both. */
const withSoundAndLight = () => {
  allowSound()
  stayAwake()
}

const start = (
  setup: { tool: 'chronometer' } | { tool: 'timer'; time: Time } | { tool: 'interval'; intervals: Intervals },
) => {
  withSoundAndLight()
  isRemembered = true
  put({ ...setup, startedAt: Date.now() })
}
export const startStopwatch = () => start({ tool: 'chronometer' })
export const startCountdown = (time: Time) => start({ tool: 'timer', time })
export const startIntervals = (intervals: Intervals) => start({ tool: 'interval', intervals })

export const pauseTimer = () => timer.value && put(pause(timer.value, Date.now()))

type Driver = 'dialog' | 'strip'
const drive = (change: (timer: Timer, now: number) => Timer, from: Driver) => {
  withSoundAndLight()
  if (from === 'strip') isRemembered = false
  if (timer.value) put(change(timer.value, Date.now()))
}
export const resumeTimer = (from: Driver) => {
  const isQuiet = from === 'strip' && timer.value?.tool === 'interval'
  drive(isQuiet ? resumeQuietly : resume, from)
}
export const skip = (from: Driver) => drive(skipPreparation, from)
export const repeat = (from: Driver) => {
  isRemembered = true
  drive(
    ({ pausedAt: _pausedAt, quietUntil: _quietUntil, ...same }, startedAt) => ({ ...same, startedAt }),
    from,
  )
}

/** What the plan asks for begins at once and in sight, and is not kept among the recent times. */
const beginRest = (seconds: number) => {
  startCountdown(timeOf(seconds))
  skip('strip')
  stripIsHidden.value = false
  say(`${t('modals.workoutCrono.REST')}: ${seconds} s`)
}

/** One rest may follow another; what somebody has begun by hand is not ended unasked. */
export const startRest = async (seconds: number) => {
  const tool = position.value?.phase === 'finished' ? undefined : timer.value?.tool
  if (!tool || tool === 'timer') return beginRest(seconds)
  await confirm({
    title: t('modals.workoutCrono.STARTREST'),
    text: t(`modals.workoutCrono.${tool === 'interval' ? 'ENDSINTERVALS' : 'ENDSSTOPWATCH'}`),
    confirmLabel: t('modals.workoutCrono.START'),
    action: async () => beginRest(seconds),
  })
}

export const endTimer = () => put(undefined)
export const endFinished = () => position.value?.phase === 'finished' && endTimer()

/** Whoever leaves the workout finds a running tool paused; one that prepares or has finished is over. */
export const leaveTimers = () => {
  letSleep()
  if (!position.value) return
  if (['prepare', 'finished'].includes(position.value.phase)) endTimer()
  else pauseTimer()
}

export const openTimers = () => {
  shownTool.value = timer.value?.tool ?? 'chronometer'
  openDialog('workoutCrono')
}
