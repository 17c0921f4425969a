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

/** The address names what is trained, so that a reload goes on with it. Without anything it leads home. */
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

/** Back to the group that it was posted in; without a line home, where its result waits. */
export const leaveTask = (post?: CommunityPost) =>
  post?.groupId && connection.state.value !== 'offline'
    ? go('clientGroupView', { groupId: post.groupId })
    : go('dashboardClient')

const contentOf = ({ workout, cardio }: Partial<CommunityPost> = {}) => {
  if (cardio) return { type: 'cardio' as const, ...cardio }
  const { name = t('clients.groups.WORKOUT'), description, mode, exercises = [] } = workout ?? {}
  return { type: 'workout' as const, title: name, workout: { name, description, mode, exercises } }
}

/** Something to be done: an event of the calendar, or what was posted in a group and becomes one when it is begun. */
export const useTask = (
  eventId: () => string | undefined,
  postId: () => string | undefined = () => undefined,
) => {
  const events = subscribe('getCalWorkout', () => asked(eventId()))
  const posts = subscribe('calEventsCommunityById', () => asked(postId()))
  // What is taken off the calendar while it is being trained can still be finished.
  const event = computed<CalEvent | undefined>(before => {
    const id = eventId()
    return id ? (CalEvents.findOne(id) ?? (before?._id === id ? before : undefined)) : undefined
  })
  // Without a line, what the feed has brought is all that is known.
  const post = computed<CommunityPost | undefined>(before =>
    postId() ? (CalEventsCommunity.findOne(postId()) ?? before) : undefined,
  )
  const group = computed<CommunityGroup | undefined>(before => {
    const isKnown = !postId() || posts.ready
    const groupId = event.value?.calEventCommunityGroup ?? post.value?.groupId
    return groupId ? (CommunityGroups.findOne(groupId) ?? (isKnown ? undefined : before)) : undefined
  })

  /** Makes an event of what was posted, and gives its id. By then the group may no longer have it. */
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
  /** Gives the event's id, which a post has only from now on; without a line, not before its result has left. */
  const takeOver = async () => {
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
    /** By which the device keeps what is recorded. */
    taskId: computed(() => eventId() ?? postId() ?? ''),
    event,
    post,
    /** The group that it was posted in, as long as there is one to share the result with. */
    groupId: computed(() => group.value?._id),
    groupName: computed(() => group.value?.name),
    isReady: computed(() => (eventId() ? events.ready : posts.ready)),
    error: computed(() => events.error ?? posts.error),
    taking,
    takeOver,
  }
}
