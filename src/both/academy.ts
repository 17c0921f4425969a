import type { Course } from './contract/academy'
import type { Professional } from './contract/core'
import { inCents } from './planCharges'

/** Used in place of a course id, for all courses together. */
export const ALL_COURSES = 'all'
/** The price of all courses together, in euros, as shown on the page. */
export const BUNDLE_PRICE = { finalPrice: '69,99', firstPrice: '200,00' }

type Progress = Professional['academyData']

export const isBought = (progress: Progress, { _id }: Pick<Course, '_id'>) =>
  !!progress?.academyCourses?.some(({ id }) => id === _id)

/** Whether all courses together cost less than the courses that the user has not bought yet. */
export const isBundleCheaper = (
  progress: Progress,
  courses: readonly Pick<Course, '_id' | 'finalPrice'>[],
) => {
  const missing = courses.filter(course => !isBought(progress, course))
  const separatePrice = missing.reduce((sum, { finalPrice }) => sum + inCents(finalPrice), 0)
  return inCents(BUNDLE_PRICE.finalPrice) < separatePrice
}

/** Whether the user may open a lesson. The first lesson of every course is free. */
export const mayOpenLesson = (progress: Progress, course: Pick<Course, '_id'>, index: number) =>
  index === 0 || isBought(progress, course)

export const isCompleted = (progress: Progress, url?: string) =>
  !!url && !!progress?.videoCourseCompleted?.includes(url)
