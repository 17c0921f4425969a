import type { Course, Lesson } from '@/both/contract/academy'
import { clockText } from '@/core/helpers/clock'

const secondsOf = (duration = '') => {
  const [hours = 0, minutes = 0, seconds = 0] = duration.split(':').map(Number)
  return hours * 3600 + minutes * 60 + seconds
}

/** Returns the total duration, for example "01:06:15". The hours can exceed 24. */
export const timeModuleList = (sessions: readonly Pick<Lesson, 'timeSess'>[]) =>
  clockText(sessions.reduce((sum, { timeSess }) => sum + secondsOf(timeSess), 0))
export const timePack = (courses: readonly Course[]) =>
  timeModuleList(courses.flatMap(({ sessions }) => sessions))

const MODULE = /^Módulo (I|II|III|IV|V|VI|VII|VIII)\b/
const NUMERALS = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII']
const moduleNumber = ({ name }: Course) => {
  const numeral = MODULE.exec(name)?.[1]
  return numeral ? NUMERALS.indexOf(numeral) : NUMERALS.length
}
/** Sorts the courses by the module number in their name. Courses without a number come last. */
export const inModuleOrder = (courses: readonly Course[]) =>
  courses.toSorted((one, other) => moduleNumber(one) - moduleNumber(other))
