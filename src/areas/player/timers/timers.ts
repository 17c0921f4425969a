/**
 * Controls the stopwatch, the countdown and the intervals of the player. `timer` holds the running one: only one can
 * run at a time. `course.ts` calculates what it shows. `beat` updates the display every second and plays the sounds.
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
} from './course'
import { rememberIntervals, rememberTime } from './recentTimes'

declare module '@/kit/dialogs' {
  interface Dialogs {
    workoutCrono: true
  }
}

/** The running or paused timer. */
export const timer = shallowRef<Timer>()
const now = shallowRef(0)
/** What the timer shows now. */
export const position = computed(() => timer.value && positionOf(timer.value, now.value))
/** True if the time of the timer is passing: not during the preparation or a pause, and not after the end. */
export const isTicking = computed(
  () =>
    !!position.value && !position.value.isPaused && !['prepare', 'finished'].includes(position.value.phase),
)

/** True after the user has hidden the strip. Opening the dialog or starting another tool shows the strip again. */
export const stripIsHidden = shallowRef(false)
/** The tab that is open in the dialog. */
export const shownTool = shallowRef<Tool>('chronometer')

/** Sounds up to this time were played, in milliseconds after the start of the timer. */
let heardUntil = 0
let waiting: ReturnType<typeof setTimeout> | undefined
/** Whether to add the countdown to the recent times when it ends. False if the user has controlled it in the strip. */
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

/** Phones only allow sound, and keeping the screen on, in response to a tap. So each start and resume calls this. */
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

/** Starts a countdown without preparation, and shows it in the strip. The time is not added to the recent times. */
const beginRest = (seconds: number) => {
  startCountdown(timeOf(seconds))
  skip('strip')
  stripIsHidden.value = false
  announce(`${t('modals.workoutCrono.REST')}: ${seconds} s`)
}

/** Starts a countdown for a planned rest. If intervals or a stopwatch are running, first asks whether to end them. */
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

/** Call this when the user leaves the workout. Pauses the timer, or removes it if it is preparing or finished. */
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
