import { computed, reactive, toRefs } from 'vue'
import { useItemSearch } from '@/areas/library'
import { VideoSessions } from '@/collections'
import { subscribe } from '@/core/connection'
import { isRole } from '@/core/whoAmI'

/** One list of videos with its filters. Clients have their own videos. */
export const useVideoSearch = (page: number) => {
  const list = useItemSearch(page)
  const isForClient = isRole('client')
  const ofTeam = subscribe('allVideoSessions', () =>
    isForClient ? undefined : [list.typed, list.limit, list.tags, list.andOr],
  )
  const ofClient = subscribe('videoSessionsClient', () =>
    isForClient ? [list.typed, list.limit, list.tags] : undefined,
  )
  const subscription = isForClient ? ofClient : ofTeam
  const videos = computed(() => subscription.find(VideoSessions))
  return reactive({
    ...toRefs(list),
    videos,
    ready: computed(() => subscription.ready),
    error: computed(() => subscription.error),
    hasMore: computed(() => subscription.count('VideoSessAllCount') > videos.value.length),
  })
}
