/**
 * The stopwatch, the countdown and the intervals of the player. `timer` holds the one that is running, `course.ts`
 * calculates its position from the clock, and `beat` updates the display every second and plays the sounds. The dialog
 * (`workoutCrono.vue`) and the strip below the title bar (`TimerStrip.vue`) both use the functions of this file.
 */
import { computed, shallowRef } from 'vue'
import { letSleep, stayAwake } from '@/core/phoneApp'
import { openDialog } from '@/kit/dialogs'
import { t } from '@/i18n'
import { confirm, announce } from '@/kit/messages'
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

/**
 * The running timer, if any: only one can run at a time. The dialog and the strip show and control it, and it continues
 * when both are closed.
 */
export const timer = shallowRef<Timer>()
const now = shallowRef(0)
export const position = computed(() => timer.value && positionOf(timer.value, now.value))
export const isTicking = computed(
  () =>
    !!position.value && !position.value.isPaused && !['prepare', 'finished'].includes(position.value.phase),
)

/** True after the user has hidden the strip. Opening the timers or starting another tool shows it again. */
export const stripIsHidden = shallowRef(false)
/** The tab that is open in the dialog. */
export const shownTool = shallowRef<Tool>('chronometer')

let heardUntil = 0
let waiting: ReturnType<typeof setTimeout> | undefined
/** False if the timer was controlled in the strip. A countdown is then not added to the recent times. */
let isRemembered = true

const remember = (finished: Timer) => {
  if (finished.tool === 'timer' && isRemembered) rememberTime(finished.time)
  if (finished.tool === 'interval') rememberIntervals(finished.intervals)
}

const PHASES = { prepare: 'GETREADY', work: 'WORK', rest: 'REST', finished: 'OVER' } as const
let toldPhase: string | undefined
/** Announces each new phase once, for users of screen readers. */
const tellPhase = () => {
  const phase = position.value?.phase
  if (phase === toldPhase) return
  toldPhase = phase
  if (phase && phase in PHASES) announce(t(`modals.workoutCrono.${PHASES[phase as keyof typeof PHASES]}`))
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

/** Phones allow sound and a screen that stays on only in response to a tap, so each start and resume requests both. */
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

/** Starts a planned rest without preparation, and shows it in the strip. The rest is not added to the recent times. */
const beginRest = (seconds: number) => {
  startCountdown(timeOf(seconds))
  skip('strip')
  stripIsHidden.value = false
  announce(`${t('modals.workoutCrono.REST')}: ${seconds} s`)
}

/** Starts a planned rest. It replaces a countdown at once, but asks before it ends intervals or a stopwatch. */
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

/** Called when the user leaves the workout: pauses a running timer, and removes one that is preparing or finished. */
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
