import type { Course, Lesson } from '@/both/contract/academy'

const secondsOf = (duration = '') => {
  const [hours = 0, minutes = 0, seconds = 0] = duration.split(':').map(Number)
  return hours * 3600 + minutes * 60 + seconds
}
const twoDigits = (number: number) => String(number).padStart(2, '0')

/** All lessons together, as "01:06:15"; there is no limit to the hours. */
export const timeModuleList = (sessions: readonly Pick<Lesson, 'timeSess'>[]) => {
  const total = sessions.reduce((sum, { timeSess }) => sum + secondsOf(timeSess), 0)
  return [Math.trunc(total / 3600), Math.trunc(total / 60) % 60, total % 60].map(twoDigits).join(':')
}
export const timePack = (courses: readonly Course[]) =>
  timeModuleList(courses.flatMap(({ sessions }) => sessions))

const MODULE = /^Módulo (I|II|III|IV|V|VI|VII|VIII)\b/
const NUMERALS = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII']
const moduleNumber = ({ name }: Course) => {
  const numeral = MODULE.exec(name)?.[1]
  return numeral ? NUMERALS.indexOf(numeral) : NUMERALS.length
}
/** Whatever is no module stands last. */
export const inModuleOrder = (courses: readonly Course[]) =>
  courses.toSorted((one, other) => moduleNumber(one) - moduleNumber(other))
