import { openEvent } from '@/areas/calendar'
import { openClientEvent } from '@/areas/home'
import type { CommunityPost } from '@/both/contract/community'
import { call } from '@/core/connection'
import { go } from '@/core/routing'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { alertMessage } from '@/kit/messages'

/** Shows what was posted to trainers; members train it, or see how they did. */
export const openTask = async (post: CommunityPost) => {
  if (!isRole('client')) return openEvent({ postId: post._id })
  const { _id: calEventOrigin, groupId, type } = post
  const event = await call('calEventByClientFromCommunity', { groupId, calEventOrigin })
  if (event?.completed && type === 'cardio')
    return alertMessage(t('modals.viewresultgroupworkout.CARDIODONE'))
  if (event) return openClientEvent({ ...event, postId: calEventOrigin })
  await go(type === 'cardio' ? 'cardioView' : 'workoutView', undefined, { post: calEventOrigin })
}
