import type { Course } from './contract/academy'
import type { Professional } from './contract/core'
import { inCents } from './planCharges'

/** Stands for all courses together, where one is bought. */
export const PACK = 'all'
/** In euros, as written. */
export const PACK_PRICE = { finalPrice: '69,99', firstPrice: '200,00' }

type Progress = Professional['academyData']

export const isBought = (progress: Progress, { _id }: Pick<Course, '_id'>) =>
  !!progress?.academyCourses?.some(({ id }) => id === _id)

/** All courses together are sold only where they cost less than those that are missing. */
export const isPackCheaper = (progress: Progress, courses: readonly Pick<Course, '_id' | 'finalPrice'>[]) => {
  const missing = courses.filter(course => !isBought(progress, course))
  const apart = missing.reduce((sum, { finalPrice }) => sum + inCents(finalPrice), 0)
  return inCents(PACK_PRICE.finalPrice) < apart
}

/** The first lesson of every course can be tried. */
export const mayOpenLesson = (progress: Progress, course: Pick<Course, '_id'>, index: number) =>
  index === 0 || isBought(progress, course)

export const isCompleted = (progress: Progress, url?: string) =>
  !!url && !!progress?.videoCourseCompleted?.includes(url)
