import { computed, reactive, toRefs, watch } from 'vue'
import { useItemSearch } from '@/areas/library'
import { VideoSessions } from '@/collections'
import { subscribe } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { latestVideos } from './openers'

/** A list of videos with its filters. Clients see only the videos that are visible to them. */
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
  latestVideos.forget()
  watch([() => list.typed, () => list.tags, () => list.andOr], latestVideos.forget)
  const latest = subscribe('videoSessionsById', latestVideos.wanted)
  const found = computed(() => subscription.find(VideoSessions))
  const videos = computed(() => latestVideos.onTop(latest.find(VideoSessions), found.value))
  return reactive({
    ...toRefs(list),
    videos,
    ready: computed(() => subscription.ready),
    error: computed(() => subscription.error),
    hasMore: computed(() => subscription.count('VideoSessAllCount') > found.value.length),
  })
}
