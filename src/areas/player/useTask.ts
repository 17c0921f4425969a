import { computed, shallowRef, watch } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import { CalEvents, CalEventsCommunity, CommunityGroups } from '@/collections'
import { call, connection, Offline, subscribe } from '@/core/connection'
import { atNoon, today } from '@/core/helpers/days'
import type { Call } from '@/core/outbox/waiting'
import { go, router } from '@/core/routing'
import { client } from '@/core/whoAmI'
import { t } from '@/i18n'
import { moveRunFromPost } from './runStorage'

const argsOf = (id: string | undefined): [string] | undefined => (id ? [id] : undefined)

/**
 * Reads the ids of the event and the post from the URL, so that a reload continues with the same task. If the URL
 * contains no id, opens the client's home screen.
 */
export const readTaskFromUrl = () => {
  const { query } = router.currentRoute.value
  const idIn = (value: unknown) => (typeof value === 'string' && value ? value : undefined)
  const eventId = shallowRef(idIn(query.event))
  const postId = idIn(query.post)
  if (!eventId.value && !postId) void router.replace({ name: 'dashboardClient' })
  return {
    eventId: () => eventId.value,
    postId: () => postId,
    setEvent: (id: string) => (eventId.value = id),
  }
}

/**
 * Returns to the group of the post, or to the home screen if there is no post. While offline, always returns to the
 * home screen, which shows the result that waits for a connection.
 */
export const leaveTask = (post?: CommunityPost) =>
  post?.groupId && connection.state.value !== 'offline'
    ? go('clientGroupView', { groupId: post.groupId })
    : go('dashboardClient')

const contentOf = ({ workout, cardio }: Partial<CommunityPost> = {}) => {
  if (cardio) return { type: 'cardio' as const, ...cardio }
  const { name = t('clients.groups.WORKOUT'), description, mode, exercises = [] } = workout ?? {}
  return { type: 'workout' as const, title: name, workout: { name, description, mode, exercises } }
}

/**
 * Loads a task: an event of the calendar, or a group's post that contains a task. `createEventFromPost` adds the task
 * of a post to the client's calendar.
 */
export const useTask = (
  eventId: () => string | undefined,
  postId: () => string | undefined = () => undefined,
) => {
  const events = subscribe('getCalWorkout', () => argsOf(eventId()))
  const posts = subscribe('calEventsCommunityById', () => argsOf(postId()))
  // If the trainer removes the event while the task is open, the client can still finish the task.
  const event = computed<CalEvent | undefined>(before => {
    const id = eventId()
    return id ? (CalEvents.findOne(id) ?? (before?._id === id ? before : undefined)) : undefined
  })
  watch(event, found => found && moveRunFromPost(found._id), { immediate: true })
  // While offline, the post is only available if the group's page has loaded it before.
  const post = computed<CommunityPost | undefined>(before =>
    postId() ? (CalEventsCommunity.findOne(postId()) ?? before) : undefined,
  )
  const group = computed<CommunityGroup | undefined>(before => {
    const isKnown = !postId() || posts.ready
    const groupId = event.value?.calEventCommunityGroup ?? post.value?.groupId
    return groupId ? (CommunityGroups.findOne(groupId) ?? (isKnown ? undefined : before)) : undefined
  })

  /**
   * Returns the call that creates an event from the post. The server answers with the id of the event. The call
   * contains the whole task, because the post may be deleted before the call is sent.
   */
  const createEventCall = () =>
    ({
      name: 'addEventToClient',
      args: [
        {
          clientId: client.value!._id,
          calEventCommunityOrigin: postId(),
          day: today(),
          date: atNoon(today()),
          ...contentOf(post.value),
        },
      ],
    }) satisfies Call
  /**
   * Returns the id of the event. If the task is a post, creates the event first or, while offline, returns undefined.
   * The event is then created when the result is sent.
   */
  const createEventFromPost = async () => {
    if (eventId() || connection.state.value === 'offline') return eventId()
    const { name, args } = createEventCall()
    try {
      return await call(name, args[0])
    } catch (error) {
      if (error instanceof Offline) return undefined
      throw error
    }
  }

  return {
    eventId: computed(eventId),
    /** The id of the event or of the post. This device keeps the recorded values under this id. */
    taskId: computed(() => eventId() ?? postId() ?? ''),
    event,
    post,
    /** Undefined if the group does not exist any more. */
    groupId: computed(() => group.value?._id),
    groupName: computed(() => group.value?.name),
    isReady: computed(() => (eventId() ? events.ready : posts.ready)),
    error: computed(() => events.error ?? posts.error),
    createEventCall,
    createEventFromPost,
  }
}
