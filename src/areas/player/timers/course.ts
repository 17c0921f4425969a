/**
 * Calculates what a timer shows and which sounds it plays. Everything follows from the time that has passed, so there
 * is nothing to count. A countdown has 10 seconds of preparation, then one phase. Intervals have the same preparation,
 * then a phase of work and a phase of rest in each round. A stopwatch has no phases. Used by `timers.ts`.
 */

/** As typed: minutes and seconds can be 60. */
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

/**
 * A running timer. Only its start is stored, and its position is calculated from the clock. It is therefore correct
 * even after the phone was asleep.
 */
export type Timer = Setup & {
  /** In milliseconds. When a pause ends, its length is added. */
  readonly startedAt: number
  readonly pausedAt?: number
  /**
   * No pings are played before this time, in milliseconds after the start. Set if intervals were resumed in the strip.
   */
  readonly quietUntil?: number
}

export type Phase = 'prepare' | 'run' | 'work' | 'rest'
interface Leg {
  readonly phase: Phase
  readonly seconds: number
  /** Includes the current round. */
  readonly roundsLeft?: number
  /** A ping is played when so many seconds of this phase are left. */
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

const legsOf = (timer: Timer): Leg[] => {
  if (timer.tool === 'chronometer') return []
  const prepare = { phase: 'prepare', seconds: PREPARATION } as const
  if (timer.tool === 'timer') {
    return [
      { ...prepare, pings: [3] },
      { phase: 'run', seconds: secondsOf(timer.time), pings: [] },
    ]
  }
  const { work, rest, rounds } = timer.intervals
  const phases = Array.from({ length: rounds }, (_, round): Leg[] => {
    const common = { roundsLeft: rounds - round, pings: LAST_SECONDS }
    return [
      { phase: 'work', seconds: secondsOf(work), ...common },
      { phase: 'rest', seconds: secondsOf(rest), ...common },
    ]
  })
  return [{ ...prepare, pings: [...LAST_SECONDS, 0] }, ...phases.flat()]
}

/** Returns the phases of a timer with their start and end, in milliseconds after the start of the timer. */
const courseOf = (timer: Timer) => {
  let end = 0
  return legsOf(timer).map(leg => ({ ...leg, start: end, end: (end += leg.seconds * 1000) }))
}

export const elapsedOf = ({ startedAt, pausedAt }: Timer, now: number) =>
  Math.max(0, (pausedAt ?? now) - startedAt)

interface Standing {
  readonly seconds: number
  readonly isPaused: boolean
}
/**
 * The position in a phase. `length` is in seconds. `left` and `start` are in milliseconds, `start` counted from the
 * start of the timer.
 */
export interface LegPosition extends Standing {
  readonly phase: Phase
  readonly roundsLeft?: number
  readonly length: number
  readonly left: number
  readonly start: number
}
export type Position = LegPosition | (Standing & { readonly phase: 'counting' | 'finished' })

/** Returns the phase of a timer and the seconds that it shows. */
export const positionOf = (timer: Timer, now: number): Position => {
  const elapsed = elapsedOf(timer, now)
  const isPaused = timer.pausedAt !== undefined
  if (timer.tool === 'chronometer')
    return { phase: 'counting', seconds: Math.trunc(elapsed / 1000), isPaused }
  const course = courseOf(timer)
  const leg = course.find(({ end }) => elapsed < end)
  if (!leg) return { phase: 'finished', seconds: 0, isPaused: false }
  const { phase, roundsLeft, start, seconds: length } = leg
  const left = leg.end - elapsed
  return { phase, seconds: Math.ceil(left / 1000), isPaused, roundsLeft, length, left, start }
}

export const pause = (timer: Timer, now: number): Timer => ({ ...timer, pausedAt: timer.pausedAt ?? now })
export const resume = ({ pausedAt, quietUntil: _, ...timer }: Timer, now: number): Timer => ({
  ...timer,
  startedAt: timer.startedAt + (pausedAt === undefined ? 0 : now - pausedAt),
})
/** Ends the preparation at once. */
export const skipPreparation = (timer: Timer, now: number): Timer => ({
  ...resume(timer, now),
  startedAt: now - PREPARATION * 1000,
})
/** Resumes without pings until the next round begins. */
export const resumeQuietly = (timer: Timer, now: number): Timer => {
  const elapsed = elapsedOf(timer, now)
  const round = courseOf(timer).find(({ phase, end }) => phase === 'rest' && elapsed < end)
  return { ...resume(timer, now), quietUntil: round?.end }
}

/**
 * Returns the sound for the time between `from` and `to`, in milliseconds after the start. If the phone was asleep for
 * several sounds, only one is played.
 */
export const soundBetween = (timer: Timer, from: number, to: number): 'ping' | 'bell' | undefined => {
  const course = courseOf(timer)
  const isHeard = (moment: number) => from < moment && moment <= to
  const end = course.at(-1)?.end
  if (end !== undefined && isHeard(end)) return 'bell'
  const moments = course.flatMap(leg =>
    leg.pings.filter(left => left < leg.seconds).map(left => leg.end - left * 1000),
  )
  return moments.some(moment => isHeard(moment) && moment > (timer.quietUntil ?? 0)) ? 'ping' : undefined
}

export const timeText = ({ hours, minutes, seconds }: Time) =>
  [hours, minutes, seconds].map(part => String(part).padStart(2, '0')).join(':')
