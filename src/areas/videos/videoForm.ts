import type { VideoContent, VideoSession } from '@/both/contract/videos'

export interface VideoValues {
  name: string
  url: string
  description: string
  tags: string[]
  /** True if all clients can see the video, false if only clients with one of `clientTags` can. */
  isForAll: boolean
  clientTags: string[]
}

export const valuesOf = (video?: VideoSession): VideoValues => {
  const visibility = video?.visibility ?? -1
  return {
    name: video?.name ?? '',
    url: video?.url ?? '',
    description: video?.description ?? '',
    tags: [...(video?.tags ?? [])],
    isForAll: visibility === -1,
    clientTags: visibility === -1 ? [] : [...visibility],
  }
}

export const contentOf = ({ isForAll, clientTags, ...content }: VideoValues): VideoContent => ({
  ...content,
  name: content.name.trim(),
  url: content.url.trim(),
  visibility: isForAll ? -1 : clientTags,
})
