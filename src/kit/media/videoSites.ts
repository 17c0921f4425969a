import { shallowReactive } from 'vue'
import { videoOf, type Video } from '@/both/videoAddress'

/** The address of the site's own player. */
export const playerOf = ({ site, id }: Video, autoplay = true) =>
  site === 'youtube'
    ? `https://www.youtube.com/embed/${id}?rel=0${autoplay ? '&autoplay=1' : ''}`
    : `https://player.vimeo.com/video/${id}${autoplay ? '?autoplay=1' : ''}`

/** What the site has answered; nothing while it is asked, and where it has no picture. */
const asked = shallowReactive(new Map<string, string | undefined>())

const running = new Set<Promise<void>>()
/** Once every site that was asked has answered. */
export const answeredSites = () => Promise.all(running)

const ask = (id: string) => {
  asked.set(id, undefined)
  const answer = fetchStill(id).finally(() => running.delete(answer))
  running.add(answer)
}

const fetchStill = async (id: string) => {
  try {
    const video = encodeURIComponent(`https://vimeo.com/${id}`)
    const answer = await fetch(`https://vimeo.com/api/oembed.json?url=${video}`)
    const { thumbnail_url } = (await answer.json()) as { thumbnail_url?: string }
    asked.set(id, thumbnail_url)
  } catch {
    // A video without a picture is still a video.
  }
}

/** A still of the video, once it is known. */
export const stillOf = (url?: string | false) => {
  const video = videoOf(url)
  if (!video) return undefined
  if (video.site === 'youtube') return `https://img.youtube.com/vi/${video.id}/mqdefault.jpg`
  if (!asked.has(video.id)) ask(video.id)
  return asked.get(video.id)
}
