/**
 * Calculates the display and the sounds of a timer, only from its start time and the current time. The result is
 * therefore correct even after the phone was asleep. Used by `timers.ts`.
 *
 * A countdown has 10 seconds of preparation, then one phase. Intervals also begin with 10 seconds of preparation. Then
 * each round has a phase of work and a phase of rest. A stopwatch has no phases.
 */

/** A length of time, as typed by the user. The largest number of minutes or seconds is 60, not 59. */
export interface Time {
  readonly hours: number
  readonly minutes: number
  readonly seconds: number
}
export interface Intervals {
  readonly work: Time
  readonly rest: Time
  readonly rounds: number
}

export type Tool = 'chronometer' | 'timer' | 'interval'
type Setup =
  | { readonly tool: 'chronometer' }
  | { readonly tool: 'timer'; readonly time: Time }
  | { readonly tool: 'interval'; readonly intervals: Intervals }

/** A running or paused timer. */
export type Timer = Setup & {
  /** When the timer started, in milliseconds since 1970. After a pause, the length of the pause is added. */
  readonly startedAt: number
  readonly pausedAt?: number
  /**
   * Until this time, in milliseconds after the start, the timer plays no pings. Set if the user has resumed intervals
   * in `TimerStrip.vue`.
   */
  readonly quietUntil?: number
}

export type Phase = 'prepare' | 'run' | 'work' | 'rest'
interface TimedPhase {
  readonly phase: Phase
  readonly seconds: number
  /** The number of rounds that are not finished, including the current one. */
  readonly roundsLeft?: number
  /** When to play a ping, in seconds before the end of the phase. */
  readonly pings: readonly number[]
}

export const timeOf = (seconds: number): Time => ({
  hours: Math.trunc(seconds / 3600),
  minutes: Math.trunc(seconds / 60) % 60,
  seconds: seconds % 60,
})
export const secondsOf = ({ hours, minutes, seconds }: Time) => hours * 3600 + minutes * 60 + seconds

const PREPARATION = 10
const LAST_SECONDS = [3, 2, 1]

const phasesOf = (timer: Timer): TimedPhase[] => {
  if (timer.tool === 'chronometer') return []
  const prepare = { phase: 'prepare', seconds: PREPARATION } as const
  if (timer.tool === 'timer') {
    return [
      { ...prepare, pings: [3] },
      { phase: 'run', seconds: secondsOf(timer.time), pings: [] },
    ]
  }
  const { work, rest, rounds } = timer.intervals
  const phases = Array.from({ length: rounds }, (_, round): TimedPhase[] => {
    const common = { roundsLeft: rounds - round, pings: LAST_SECONDS }
    return [
      { phase: 'work', seconds: secondsOf(work), ...common },
      { phase: 'rest', seconds: secondsOf(rest), ...common },
    ]
  })
  return [{ ...prepare, pings: [...LAST_SECONDS, 0] }, ...phases.flat()]
}

/** Returns the phases of a timer with their start and end, in milliseconds after the start of the timer. */
const timelineOf = (timer: Timer) => {
  let end = 0
  return phasesOf(timer).map(phase => ({ ...phase, start: end, end: (end += phase.seconds * 1000) }))
}

export const elapsedOf = ({ startedAt, pausedAt }: Timer, now: number) =>
  Math.max(0, (pausedAt ?? now) - startedAt)

interface BasePosition {
  readonly seconds: number
  readonly isPaused: boolean
}
/**
 * The position of a timer in one of its phases. `length` is the length of the phase in seconds. `left` is the remaining
 * time of the phase in milliseconds. `start` is the start of the phase, in milliseconds after the start of the timer.
 */
export interface PhasePosition extends BasePosition {
  readonly phase: Phase
  readonly roundsLeft?: number
  readonly length: number
  readonly left: number
  readonly start: number
}
export type Position = PhasePosition | (BasePosition & { readonly phase: 'counting' | 'finished' })

/** Returns the current phase of a timer, and the seconds to show. */
export const positionOf = (timer: Timer, now: number): Position => {
  const elapsed = elapsedOf(timer, now)
  const isPaused = timer.pausedAt !== undefined
  if (timer.tool === 'chronometer')
    return { phase: 'counting', seconds: Math.trunc(elapsed / 1000), isPaused }
  const current = timelineOf(timer).find(({ end }) => elapsed < end)
  if (!current) return { phase: 'finished', seconds: 0, isPaused: false }
  const { phase, roundsLeft, start, seconds: length } = current
  const left = current.end - elapsed
  return { phase, seconds: Math.ceil(left / 1000), isPaused, roundsLeft, length, left, start }
}

export const pause = (timer: Timer, now: number): Timer => ({ ...timer, pausedAt: timer.pausedAt ?? now })
export const resume = ({ pausedAt, quietUntil: _, ...timer }: Timer, now: number): Timer => ({
  ...timer,
  startedAt: timer.startedAt + (pausedAt === undefined ? 0 : now - pausedAt),
})
/** Ends the 10 seconds of preparation immediately. */
export const skipPreparation = (timer: Timer, now: number): Timer => ({
  ...resume(timer, now),
  startedAt: now - PREPARATION * 1000,
})
/** Resumes intervals. No pings are played until the next round begins. */
export const resumeQuietly = (timer: Timer, now: number): Timer => {
  const elapsed = elapsedOf(timer, now)
  const round = timelineOf(timer).find(({ phase, end }) => phase === 'rest' && elapsed < end)
  return { ...resume(timer, now), quietUntil: round?.end }
}

/**
 * Returns the sound to play for the time between `from` and `to`, in milliseconds after the start. If the phone was
 * asleep and has missed several sounds, returns only one.
 */
export const soundBetween = (timer: Timer, from: number, to: number): 'ping' | 'bell' | undefined => {
  const timeline = timelineOf(timer)
  const isInPeriod = (time: number) => from < time && time <= to
  const end = timeline.at(-1)?.end
  if (end !== undefined && isInPeriod(end)) return 'bell'
  const pingTimes = timeline.flatMap(phase =>
    phase.pings.filter(left => left < phase.seconds).map(left => phase.end - left * 1000),
  )
  return pingTimes.some(time => isInPeriod(time) && time > (timer.quietUntil ?? 0)) ? 'ping' : undefined
}

export const timeText = ({ hours, minutes, seconds }: Time) =>
  [hours, minutes, seconds].map(part => String(part).padStart(2, '0')).join(':')
