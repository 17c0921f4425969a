import { computed, shallowRef } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import { CalEvents, CalEventsCommunity, CommunityGroups } from '@/collections'
import { call, connection, Offline, subscribe } from '@/core/connection'
import { atNoon, today } from '@/core/helpers/days'
import type { Call } from '@/core/outbox/waiting'
import { go, router } from '@/core/routing'
import { client } from '@/core/whoAmI'
import { t } from '@/i18n'

const asked = (id: string | undefined): [string] | undefined => (id ? [id] : undefined)

/**
 * Reads the ids of the event and the post from the URL, so that a reload continues with the same task. Without them,
 * opens the client's home screen.
 */
export const taskInAddress = () => {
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
 * Returns to the group of the post, or to the home screen. Offline, always to the home screen, which shows the waiting
 * result.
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

/** Loads a task: an event of the calendar, or a group's post. A post becomes an event when the client starts it. */
export const useTask = (
  eventId: () => string | undefined,
  postId: () => string | undefined = () => undefined,
) => {
  const events = subscribe('getCalWorkout', () => asked(eventId()))
  const posts = subscribe('calEventsCommunityById', () => asked(postId()))
  // If the event is removed from the calendar while it is open, the client can still finish it.
  const event = computed<CalEvent | undefined>(before => {
    const id = eventId()
    return id ? (CalEvents.findOne(id) ?? (before?._id === id ? before : undefined)) : undefined
  })
  // Offline, only the post that the group's feed has loaded is available.
  const post = computed<CommunityPost | undefined>(before =>
    postId() ? (CalEventsCommunity.findOne(postId()) ?? before) : undefined,
  )
  const group = computed<CommunityGroup | undefined>(before => {
    const isKnown = !postId() || posts.ready
    const groupId = event.value?.calEventCommunityGroup ?? post.value?.groupId
    return groupId ? (CommunityGroups.findOne(groupId) ?? (isKnown ? undefined : before)) : undefined
  })

  /**
   * The call that creates an event from the post, and returns its id. It contains the whole task, because the post may
   * be deleted by then.
   */
  const taking = () =>
    ({
      name: 'addEventToClient',
      args: [
        {
          ...{ clientId: client.value!._id, calEventCommunityOrigin: postId() },
          ...{ day: today(), date: atNoon(today()) },
          ...contentOf(post.value),
        },
      ],
    }) satisfies Call
  /**
   * Returns the event's id, and creates the event first if there is only a post. Offline, returns undefined for a post:
   * its event is created when the result is sent.
   */
  const createEventFromPost = async () => {
    if (eventId() || connection.state.value === 'offline') return eventId()
    const { name, args } = taking()
    try {
      return await call(name, args[0])
    } catch (error) {
      if (error instanceof Offline) return undefined
      throw error
    }
  }

  return {
    eventId: computed(eventId),
    /** The id under which this device keeps the recorded values. */
    taskId: computed(() => eventId() ?? postId() ?? ''),
    event,
    post,
    /** Undefined if the group does not exist any more. */
    groupId: computed(() => group.value?._id),
    groupName: computed(() => group.value?.name),
    isReady: computed(() => (eventId() ? events.ready : posts.ready)),
    error: computed(() => events.error ?? posts.error),
    taking,
    createEventFromPost,
  }
}
