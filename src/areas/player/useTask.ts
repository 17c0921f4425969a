import { computed, shallowRef } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import { CalEvents, CalEventsCommunity, CommunityGroups } from '@/collections'
import { call, subscribe } from '@/core/connection'
import { atNoon, today } from '@/core/helpers/days'
import type { Call } from '@/core/outbox/waiting'
import { router } from '@/core/routing'
import { client } from '@/core/whoAmI'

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
  const post = computed(() => (postId() ? CalEventsCommunity.findOne(postId()) : undefined))
  const group = computed(() => {
    const groupId = post.value?.groupId ?? event.value?.calEventCommunityGroup
    return groupId ? CommunityGroups.findOne(groupId) : undefined
  })

  /** Makes an event of what was posted, and gives its id. */
  const taking = () =>
    ({
      name: 'addEventToClient',
      args: [
        {
          clientId: client.value!._id,
          type: post.value!.type === 'cardio' ? 'cardio' : 'workout',
          title: post.value!.workout?.name ?? post.value!.cardio?.title ?? '',
          day: today(),
          date: atNoon(today()),
          calEventCommunityOrigin: postId(),
        },
      ],
    }) satisfies Call
  /** Gives the event's id, which a post has only from now on. */
  const takeOver = async () => {
    if (eventId()) return eventId()!
    const { name, args } = taking()
    return call(name, args[0])
  }

  return {
    eventId: computed(eventId),
    event,
    post,
    /** The group that it was posted in, as long as there is one to share the result with. */
    groupName: computed(() => group.value?.name),
    isReady: computed(() => (eventId() ? events.ready : posts.ready)),
    error: computed(() => events.error ?? posts.error),
    taking,
    takeOver,
  }
}
