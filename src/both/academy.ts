import type { Course } from './contract/academy'
import type { Professional } from './contract/core'

/** Stands for all courses together, where one is bought. */
export const PACK = 'all'
/** In euros, as written. */
export const PACK_PRICE = { finalPrice: '69,99', firstPrice: '200,00' }

type Progress = Professional['academyData']

export const isBought = (progress: Progress, { _id }: Pick<Course, '_id'>) =>
  !!progress?.academyCourses?.some(({ id }) => id === _id)

/** The first lesson of every course can be tried. */
export const mayOpenLesson = (progress: Progress, course: Pick<Course, '_id'>, index: number) =>
  index === 0 || isBought(progress, course)

export const isCompleted = (progress: Progress, url?: string) =>
  !!url && !!progress?.videoCourseCompleted?.includes(url)
