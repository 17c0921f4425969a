import { expect, it } from 'vitest'
import { pause, positionOf, resume, resumeQuietly, skipPreparation, soundBetween, type Timer } from './course'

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
  ['a preparation begins with ten', COUNTDOWN, 0, ['prepare', 10, undefined]],
  ['and ends with one', COUNTDOWN, 9, ['prepare', 1, undefined]],
  ['the time follows whole', COUNTDOWN, 10, ['run', 5, undefined]],
  ['and is over on its last second', COUNTDOWN, 15, ['finished', 0, undefined]],
  ['work', INTERVALS, 10, ['work', 30, 3]],
  ['rest belongs to its round', INTERVALS, 54, ['rest', 1, 3]],
  ['the next round', INTERVALS, 55, ['work', 30, 2]],
  ['all rounds, after a night in a pocket', INTERVALS, 30_000, ['finished', 0, undefined]],
])('%s', (_, timer, second, position) => {
  expect(shown(timer, second)).toEqual(position)
})

it('stands still while it is paused, and goes on from there', () => {
  const paused = pause(COUNTDOWN, 12_400)
  expect(shown(paused, 500)).toEqual(['run', 3, undefined])
  const resumed = resume(paused, 500_000)
  expect(shown(resumed, 502)).toEqual(['run', 1, undefined])
  expect(shown(skipPreparation(pause(COUNTDOWN, 4000), 60_000), 61)).toEqual(['run', 4, undefined])
})

it('is heard in the last seconds, and once for all that has gone by unheard', () => {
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
