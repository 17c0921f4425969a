import { computed, shallowRef, watch } from 'vue'
import { isBought, isBundleCheaper } from '@/both/academy'
import type { Course } from '@/both/contract/academy'
import { callQuietly } from '@/core/connection'
import { router } from '@/core/routing'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { professional } from '@/core/whoAmI'
import { retryWhenOnline } from '@/kit/messages'

const allCourses = sessionKey<readonly Course[]>('allCourses')
export const academyData = computed(() => professional.value?.academyData)

export const courses = computed(() => allCourses.value ?? [])
export const coursesBuyed = computed(() =>
  courses.value.filter(course => isBought(academyData.value, course)),
)
export const coursesNotBuyed = computed(() =>
  courses.value.filter(course => !isBought(academyData.value, course)),
)
export const coursesNotBuyedNew = computed(() =>
  coursesNotBuyed.value.filter(({ _id }) => settings.academyNewCourseIds.includes(_id)),
)
export const allBuyedNew = computed(() => !coursesNotBuyedNew.value.length)
/** Whether to offer the bundle of all courses. */
export const offersBundle = computed(() => isBundleCheaper(academyData.value, courses.value))

const lastCourseId = sessionKey<string>('course', { keep: 'account' })
/** The id of the open course: the query parameter `course`, or else the last opened course. */
export const openCourseId = computed(() => {
  const { course } = router.currentRoute.value.query
  return typeof course === 'string' ? course : lastCourseId.value
})
export const openCourse = computed(() => courses.value.find(({ _id }) => _id === openCourseId.value))
watch(openCourse, course => course && lastCourseId.set(course._id))

/** Loads the courses. After a purchase, loads them again to get the addresses of the bought lessons. */
export const useCatalogue = () => {
  const error = shallowRef<unknown>()
  const load = async () => {
    error.value = undefined
    try {
      allCourses.set(await callQuietly('getAllCourses'))
    } catch (reason) {
      error.value = reason
      if (allCourses.value) retryWhenOnline(reason, load)
    }
  }
  const boughtIds = () =>
    professional.value && (academyData.value?.academyCourses ?? []).map(({ id }) => id).join()
  watch(boughtIds, ids => ids !== undefined && load(), { immediate: true })
  return { load, error, isLoaded: computed(() => !!allCourses.value && !!professional.value) }
}
