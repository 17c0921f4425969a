import { isCompleted, mayOpenLesson } from '@/both/academy'
import type { Course } from '@/both/contract/academy'
import type { Professional } from '@/both/contract/core'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownProfile, professionalSide } from '../../rights/rights'
import { db } from '../../store/store'
import { createCheckout } from './checkout'
import type { AcademyCourse } from '../../store/serverTables'

export const methods = defineMethods({
  getAllCourses(caller) {
    const { academyData } = professionalSide(caller)
    return db.AcademyCourses.find().map(course => visibleCourse(course, academyData))
  },
  createCheckoutSessionAcademy: (caller, wanted) => createCheckout(professionalSide(caller), wanted),
  completeVideo(caller, url, professionalId) {
    const { _id, academyData } = ownProfile(caller, professionalId)
    const course = db.AcademyCourses.findOne({ 'sessions.url': url })
    const index = course?.sessions.findIndex(lesson => lesson.url === url) ?? -1
    if (!course || !mayOpenLesson(academyData, course, index)) refuse('lessonClosed')
    if (isCompleted(academyData, url)) return
    db.Professionals.change(_id, draft => {
      const completed = draft.academyData?.videoCourseCompleted ?? []
      draft.academyData = { ...draft.academyData, videoCourseCompleted: [...completed, url] }
    })
  },
})

/**
 * Returns a course as the caller may see it. Everybody who knows the address of a lesson can watch it, so the address
 * is only included if the lesson is open to the caller.
 */
const visibleCourse = (
  { public: _, sessions, ...course }: AcademyCourse,
  progress: Professional['academyData'],
): Course => ({
  ...course,
  sessions: sessions.map(({ video: __, url, ...lesson }, index) => {
    const isOpen = mayOpenLesson(progress, course, index) || isCompleted(progress, url)
    return { ...lesson, ...(isOpen && { url }) }
  }),
})
