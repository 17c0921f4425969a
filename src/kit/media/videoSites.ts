import { shallowReactive } from 'vue'
import { videoOf, type Video } from '@/both/videoAddress'

/** Returns the address of a video in the player of its site. */
export const playerOf = ({ site, id, key }: Video, autoplay = true) => {
  const [player, first] =
    site === 'youtube'
      ? [`https://www.youtube.com/embed/${id}`, 'rel=0']
      : [`https://player.vimeo.com/video/${id}`, key && `h=${key}`]
  const settings = [first, autoplay && 'autoplay=1'].filter(Boolean).join('&')
  return settings ? `${player}?${settings}` : player
}

/**
 * The addresses of still pictures of Vimeo videos, by video id. Undefined during the request, or if there is no
 * picture.
 */
const stills = shallowReactive(new Map<string, string | undefined>())

const runningRequests = new Set<Promise<void>>()
/** Waits for the running requests for pictures, for example before the page is printed. */
export const waitForStills = () => Promise.all(runningRequests)

const requestStill = (video: string) => {
  stills.set(video, undefined)
  const answer = fetchStill(video).finally(() => runningRequests.delete(answer))
  runningRequests.add(answer)
}

const fetchStill = async (video: string) => {
  try {
    const address = encodeURIComponent(`https://vimeo.com/${video}`)
    const answer = await fetch(`https://vimeo.com/api/oembed.json?url=${address}`)
    const { thumbnail_url } = (await answer.json()) as { thumbnail_url?: string }
    stills.set(video, thumbnail_url)
  } catch {
    // Ignores the error, because the video can be played without a picture.
  }
}

/**
 * Returns the address of a still picture of the video. For Vimeo, returns undefined until the site has responded.
 * Templates and computed values are updated after the response.
 */
export const stillOf = (url?: string | false) => {
  const video = videoOf(url)
  if (!video) return undefined
  if (video.site === 'youtube') return `https://img.youtube.com/vi/${video.id}/mqdefault.jpg`
  const name = [video.id, video.key].filter(Boolean).join('/')
  if (!stills.has(name)) requestStill(name)
  return stills.get(name)
}
