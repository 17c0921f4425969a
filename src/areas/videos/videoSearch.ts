import { computed, reactive, ref, watch } from 'vue'
import { VideoSessions } from '@/collections'
import { subscribe } from '@/core/connection'
import { isRole } from '@/core/whoAmI'

/** One list of videos with its filters, a page longer each time that more is wanted. Clients have their own videos. */
export const useVideoSearch = (page: number) => {
  const search = ref('')
  const tags = ref<string[]>([])
  const andOr = ref<'or' | 'and'>('or')
  const sessionVideosLimit = ref(page)
  watch([search, tags, andOr], () => (sessionVideosLimit.value = page))

  const isForClient = isRole('client')
  const typed = computed(() => search.value.trim().slice(0, 200))
  const ofTeam = subscribe('allVideoSessions', () =>
    isForClient ? undefined : [typed.value, sessionVideosLimit.value, tags.value, andOr.value],
  )
  const ofClient = subscribe('videoSessionsClient', () =>
    isForClient ? [typed.value, sessionVideosLimit.value, tags.value] : undefined,
  )
  const subscription = isForClient ? ofClient : ofTeam
  const videos = computed(() => subscription.find(VideoSessions))
  return reactive({
    search,
    tags,
    andOr,
    isFiltered: computed(() => !!typed.value || tags.value.length > 0),
    videos,
    ready: computed(() => subscription.ready),
    error: computed(() => subscription.error),
    hasMore: computed(() => subscription.count('VideoSessAllCount') > videos.value.length),
    showMore: () => (sessionVideosLimit.value += page),
  })
}
