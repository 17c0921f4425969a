import { openEvent } from '@/areas/calendar'
import { openClientEvent } from '@/areas/home'
import type { CommunityPost } from '@/both/contract/community'
import { CalEvents } from '@/collections'
import { call, connection, Offline } from '@/core/connection'
import { go } from '@/core/routing'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { toast } from '@/kit/messages'

/**
 * Returns the event in the client's own calendar that belongs to the post. While offline, returns it only if it is
 * already loaded.
 */
const findOwnEvent = async ({ _id: calEventOrigin, groupId }: CommunityPost) => {
  const loadedEvent = () =>
    CalEvents.findOne({ calEventCommunityOrigin: calEventOrigin, removed: { $ne: true } })
  if (connection.state.value === 'offline') return loadedEvent()
  try {
    return await call('calEventByClientFromCommunity', { groupId, calEventOrigin })
  } catch (error) {
    if (error instanceof Offline) return loadedEvent()
    throw error
  }
}

/** Opens the workout or cardio task of a post. Trainers see its content. Clients do the task, or see their result. */
export const openTask = async (post: CommunityPost) => {
  if (!isRole('client')) return openEvent({ postId: post._id })
  const { _id: postId, type } = post
  const event = await findOwnEvent(post)
  if (event?.completed && type === 'cardio') return toast(t('modals.viewresultgroupworkout.CARDIODONE'))
  if (event) return openClientEvent({ ...event, postId })
  await go(type === 'cardio' ? 'cardioView' : 'workoutView', undefined, { post: postId })
}
