import { expect, it } from 'vitest'
import {
  pause,
  positionOf,
  resume,
  resumeQuietly,
  skipPreparation,
  soundBetween,
  type Timer,
} from './timeline'

const time = (seconds: number) => ({ hours: 0, minutes: 0, seconds })
const COUNTDOWN: Timer = { tool: 'timer', time: time(5), startedAt: 0 }
const INTERVALS: Timer = {
  tool: 'interval',
  intervals: { work: time(30), rest: time(15), rounds: 3 },
  startedAt: 0,
}
const shown = (timer: Timer, second: number) => {
  const { phase, seconds, ...position } = positionOf(timer, second * 1000)
  return [phase, seconds, 'roundsLeft' in position ? position.roundsLeft : undefined]
}

it.each<[string, Timer, number, unknown[]]>([
  ['a stopwatch counts up', { tool: 'chronometer', startedAt: 0 }, 3600, ['counting', 3600, undefined]],
  ['the preparation begins with 10 seconds', COUNTDOWN, 0, ['prepare', 10, undefined]],
  ['the preparation ends with 1 second', COUNTDOWN, 9, ['prepare', 1, undefined]],
  ['after the preparation, the countdown begins with its full time', COUNTDOWN, 10, ['run', 5, undefined]],
  ['a countdown is finished when its time is over', COUNTDOWN, 15, ['finished', 0, undefined]],
  ['intervals begin with a phase of work', INTERVALS, 10, ['work', 30, 3]],
  ['the rest belongs to the same round as the work before it', INTERVALS, 54, ['rest', 1, 3]],
  ['after the rest, the next round begins', INTERVALS, 55, ['work', 30, 2]],
  ['intervals are finished after hours without an update', INTERVALS, 30_000, ['finished', 0, undefined]],
])('%s', (_, timer, second, position) => {
  expect(shown(timer, second)).toEqual(position)
})

it('keeps its position during a pause, and continues from there', () => {
  const paused = pause(COUNTDOWN, 12_400)
  expect(shown(paused, 500)).toEqual(['run', 3, undefined])
  const resumed = resume(paused, 500_000)
  expect(shown(resumed, 502)).toEqual(['run', 1, undefined])
  expect(shown(skipPreparation(pause(COUNTDOWN, 4000), 60_000), 61)).toEqual(['run', 4, undefined])
})

it('plays sounds in the last seconds of a phase, and only one sound for all that were missed', () => {
  const heard = (timer: Timer, until: number) =>
    Array.from({ length: until }, (_, second) => soundBetween(timer, second * 1000, (second + 1) * 1000))
  expect(heard(COUNTDOWN, 15).flatMap((sound, at) => (sound ? [[at + 1, sound]] : []))).toEqual([
    [7, 'ping'],
    [15, 'bell'],
  ])
  expect(heard(INTERVALS, 56).flatMap((sound, at) => (sound ? [at + 1] : []))).toEqual([
    7, 8, 9, 10, 37, 38, 39, 52, 53, 54,
  ])
  expect(soundBetween(INTERVALS, 20_000, 900_000)).toBe('bell')
  const quiet = resumeQuietly(pause(INTERVALS, 20_000), 20_000)
  expect(heard(quiet, 90).flatMap((sound, at) => (sound && at > 20 ? [at + 1] : []))).toEqual([82, 83, 84])
})
