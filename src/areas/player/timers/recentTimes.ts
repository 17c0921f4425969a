import { sessionKey } from '@/core/session'
import { timeText, type Intervals, type Time } from './timeline'

interface RecentTime {
  readonly name: string
  readonly numbers: Time
}
interface RecentIntervals {
  readonly nameWork: string
  readonly nameRest: string
  readonly nameRounds: number
  readonly numbersWork: Time
  readonly numbersRest: Time
}

// The recent times and intervals are shared by all accounts on this device.
const times = sessionKey<readonly RecentTime[]>('numbersToFix', { keep: 'device', default: [] })
const intervals = sessionKey<readonly RecentIntervals[]>('intervalToFix', { keep: 'device', default: [] })
const MOST = 3

/**
 * Returns the last three times of the countdown, the oldest first. If the user chooses a time from this list, the order
 * does not change.
 */
export const recentTimes = () => times.value
export const rememberTime = (numbers: Time) => {
  const name = timeText(numbers)
  if (times.value.some(recent => recent.name === name)) return
  times.set([...times.value, { name, numbers }].slice(-MOST))
}

/** Returns the last three intervals, the newest first. */
export const recentIntervals = () => intervals.value
export const rememberIntervals = ({ work, rest, rounds }: Intervals) => {
  const [nameWork, nameRest] = [timeText(work), timeText(rest)]
  const isKnown = intervals.value.some(
    recent => recent.nameWork === nameWork && recent.nameRest === nameRest && recent.nameRounds === rounds,
  )
  if (isKnown) return
  const added = { nameWork, nameRest, nameRounds: rounds, numbersWork: work, numbersRest: rest }
  intervals.set([added, ...intervals.value].slice(0, MOST))
}
