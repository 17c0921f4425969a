/**
 * Controls the stopwatch, the countdown and the intervals of the player. Only one timer can run at a time (`timer`).
 * `timeline.ts` calculates the display. `updateDisplay` runs every second, and also plays the sounds.
 *
 * Clients control the timer in the dialog (`workoutCrono.vue`) and in the strip below the title bar (`TimerStrip.vue`).
 * The timer continues when both are closed.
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
} from './timeline'
import { rememberIntervals, rememberTime } from './recentTimes'

declare module '@/kit/dialogs' {
  interface Dialogs {
    workoutCrono: true
  }
}

/** The running or paused timer. */
export const timer = shallowRef<Timer>()
const now = shallowRef(0)
/** The current phase and time of the timer. */
export const position = computed(() => timer.value && positionOf(timer.value, now.value))
/** True if the time of the timer is passing: not during the preparation or a pause, and not after the end. */
export const isTicking = computed(
  () =>
    !!position.value && !position.value.isPaused && !['prepare', 'finished'].includes(position.value.phase),
)

/**
 * True after the user has hidden `TimerStrip.vue`. The strip is shown again when the user opens the timer dialog or
 * starts another timer.
 */
export const isStripHidden = shallowRef(false)
/** The tab that is open in the dialog. */
export const shownTool = shallowRef<Tool>('chronometer')

/** Sounds up to this time were played, in milliseconds after the start of the timer. */
let playedUntil = 0
let nextUpdate: ReturnType<typeof setTimeout> | undefined
/**
 * Whether to add the countdown to the recent times when it ends. False if the user has controlled the countdown in
 * `TimerStrip.vue`.
 */
let addsToRecentTimes = true

const remember = (finished: Timer) => {
  if (finished.tool === 'timer' && addsToRecentTimes) rememberTime(finished.time)
  if (finished.tool === 'interval') rememberIntervals(finished.intervals)
}

const PHASES = { prepare: 'GETREADY', work: 'WORK', rest: 'REST', finished: 'OVER' } as const
let announcedPhase: string | undefined
/** Announces each new phase once, for users of screen readers. */
const announcePhase = () => {
  const phase = position.value?.phase
  if (phase === announcedPhase) return
  announcedPhase = phase
  if (phase && phase in PHASES) announce(t(`modals.workoutCrono.${PHASES[phase as keyof typeof PHASES]}`))
}

const updateDisplay = () => {
  clearTimeout(nextUpdate)
  now.value = Date.now()
  announcePhase()
  const { value: running } = timer
  if (!running || running.pausedAt !== undefined) return
  const elapsed = elapsedOf(running, now.value)
  const sound = soundBetween(running, playedUntil, elapsed)
  playedUntil = elapsed
  if (sound) playSound(sound)
  if (sound === 'bell') remember(running)
  if (position.value?.phase !== 'finished') nextUpdate = setTimeout(updateDisplay, 1005 - (elapsed % 1000))
}

const setTimer = (next: Timer | undefined) => {
  if (next?.tool !== timer.value?.tool) isStripHidden.value = false
  timer.value = next
  playedUntil = next ? elapsedOf(next, Date.now()) : 0
  document.removeEventListener('visibilitychange', updateDisplay)
  if (next) document.addEventListener('visibilitychange', updateDisplay)
  updateDisplay()
}

/** Call this on each start and resume: phones allow sound, and keep the screen on, only in response to a tap. */
const allowSoundAndStayAwake = () => {
  allowSound()
  stayAwake()
}

const start = (
  setup: { tool: 'chronometer' } | { tool: 'timer'; time: Time } | { tool: 'interval'; intervals: Intervals },
) => {
  allowSoundAndStayAwake()
  addsToRecentTimes = true
  setTimer({ ...setup, startedAt: Date.now() })
}
export const startStopwatch = () => start({ tool: 'chronometer' })
export const startCountdown = (time: Time) => start({ tool: 'timer', time })
export const startIntervals = (intervals: Intervals) => start({ tool: 'interval', intervals })

export const pauseTimer = () => timer.value && setTimer(pause(timer.value, Date.now()))

type ControlledIn = 'dialog' | 'strip'
const changeTimer = (change: (timer: Timer, now: number) => Timer, from: ControlledIn) => {
  allowSoundAndStayAwake()
  if (from === 'strip') addsToRecentTimes = false
  if (timer.value) setTimer(change(timer.value, Date.now()))
}
export const resumeTimer = (from: ControlledIn) => {
  const isQuiet = from === 'strip' && timer.value?.tool === 'interval'
  changeTimer(isQuiet ? resumeQuietly : resume, from)
}
export const skip = (from: ControlledIn) => changeTimer(skipPreparation, from)
export const repeat = (from: ControlledIn) => {
  addsToRecentTimes = true
  changeTimer(
    ({ pausedAt: _pausedAt, quietUntil: _quietUntil, ...same }, startedAt) => ({ ...same, startedAt }),
    from,
  )
}

/**
 * Starts a countdown without preparation, and shows the countdown in `TimerStrip.vue`. The time is not added to the
 * recent times.
 */
const startRestCountdown = (seconds: number) => {
  startCountdown(timeOf(seconds))
  skip('strip')
  isStripHidden.value = false
  announce(`${t('modals.workoutCrono.REST')}: ${seconds} s`)
}

/**
 * Starts a countdown for a planned rest. If intervals or a stopwatch are running, first asks whether to end the running
 * timer.
 */
export const startRest = async (seconds: number) => {
  const tool = position.value?.phase === 'finished' ? undefined : timer.value?.tool
  if (!tool || tool === 'timer') return startRestCountdown(seconds)
  await confirm({
    title: t('modals.workoutCrono.STARTREST'),
    text: t(`modals.workoutCrono.${tool === 'interval' ? 'ENDSINTERVALS' : 'ENDSSTOPWATCH'}`),
    confirmLabel: t('modals.workoutCrono.START'),
    action: async () => startRestCountdown(seconds),
  })
}

export const endTimer = () => setTimer(undefined)
export const removeFinishedTimer = () => position.value?.phase === 'finished' && endTimer()

/** Call this when the user leaves the workout. Pauses the timer. A timer that is preparing or finished is removed. */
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
