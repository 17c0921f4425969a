import type { Client } from '@/both/contract/clients'
import type { VideoSession } from '@/both/contract/videos'
import type { Selector } from '@/both/selector/types'
import { webAddress } from '@/both/webAddress'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { forTeam } from '../../rights/rights'
import { byName } from '../../store/byName'
import { db } from '../../store/store'
import { compareNames, inLibrary, inLists, libraryKind, taggedWith } from '../library'

const library = libraryKind('VideoSessions', {
  waitsAs: 'videoSessions',
  check(video, _, before) {
    if (video.url && !webAddress(video.url)) refuse('notAVideo')
    const tags = new Set(video.tags?.map(tag => tag.trim().toLowerCase()))
    video.tags = [...tags].filter(Boolean)
    if (video.url !== before?.url) delete video.thumbnailUrl
  },
})

export const methods = defineMethods({
  addVideoSessionPrivate: library.add,
  addVideoSessionToValidate: library.add,
  updateVideoSession: library.update,
  updateVideoSessionReturnValidation: library.update,
  updateVideoSessionToValidate: library.updateWaiting,
  validateVideoSession: library.approve,
  removeVideoSession: library.remove,
  getAllVideoSessionTags(caller, search, tags, andOr) {
    const videos = videosFor(caller)
    const found = videos ? findVideos(videos, { search, tags, andOr }).found : []
    return [...new Set(found.flatMap(video => video.tags ?? []))].sort(compareNames)
  },
})

/** Selects the videos that a client can see. */
const videosOfClient = ({ subscriptionData, tags = [] }: Client): Selector => ({
  ...inLibrary(subscriptionData.professionalId),
  visibility: { $in: [-1, ...tags] },
})

/** Selects all videos that the caller can see. Returns undefined for archived clients, who can see none. */
const videosFor = (caller: Caller): Selector | undefined => {
  if (caller.role !== 'client') return inLists(caller, true)
  const { client } = caller
  return client && !client.subscriptionData.archived ? videosOfClient(client) : undefined
}

const byVideoName = byName<VideoSession>(({ name }) => name)
interface Search {
  search: string
  tags: readonly string[]
  andOr?: 'or' | 'and'
  limit?: number
}
/** Returns videos sorted by name. */
function findVideos(videos: Selector, { search, tags, andOr, limit }: Search, options?: typeof FOR_CLIENTS) {
  const isTagged = taggedWith(tags, andOr)
  return byVideoName(db.VideoSessions.find(videos, options), {
    search,
    limit,
    matches: video => isTagged(video.tags),
  })
}

/**
 * The fields that clients may read. `visibility` is left out, because clients must not see the tags that the team gives
 * to clients. The field `tags` contains other tags, which only describe the video.
 */
const FOR_CLIENTS = {
  fields: { name: 1, url: 1, description: 1, tags: 1, thumbnailUrl: 1 },
} as const

const page = ({ found, count }: ReturnType<typeof findVideos>) => ({
  VideoSessions: found,
  counts: { VideoSessAllCount: count },
})

export const publications = definePublications({
  allVideoSessions: (caller, search, limit, tags, andOr) =>
    forTeam(caller, () => page(findVideos(inLists(caller, true), { search, tags, andOr, limit }))),
  videoSessionsById: (caller, ids) =>
    forTeam(caller, team => ({
      VideoSessions: db.VideoSessions.find({ _id: { $in: ids }, ...inLibrary(team, true) }),
    })),
  videoSessionOfTask(caller, _id, url) {
    const videos = inLists(caller, true)
    const found = db.VideoSessions.findOne({ ...videos, _id }) ?? db.VideoSessions.findOne({ ...videos, url })
    return { VideoSessions: found ? [found] : [] }
  },
  videoSessionsClient(caller, search, limit, tags) {
    const videos = videosFor(caller)
    return videos ? page(findVideos(videos, { search, tags, limit }, FOR_CLIENTS)) : {}
  },
  videoSessionsClientById(caller, _id) {
    const videos = videosFor(caller)
    return videos ? { VideoSessions: db.VideoSessions.find({ ...videos, _id }, FOR_CLIENTS) } : {}
  },
})
