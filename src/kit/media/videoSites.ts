import { shallowReactive } from 'vue'
import { videoOf, type Video } from '@/both/videoAddress'

/** The address of the site's own player. */
export const playerOf = ({ site, id, key }: Video, autoplay = true) => {
  const [player, first] =
    site === 'youtube'
      ? [`https://www.youtube.com/embed/${id}`, 'rel=0']
      : [`https://player.vimeo.com/video/${id}`, key && `h=${key}`]
  const settings = [first, autoplay && 'autoplay=1'].filter(Boolean).join('&')
  return settings ? `${player}?${settings}` : player
}

/** What the site has answered; nothing while it is asked, and where it has no picture. */
const asked = shallowReactive(new Map<string, string | undefined>())

const running = new Set<Promise<void>>()
/** Once every site that was asked has answered. */
export const answeredSites = () => Promise.all(running)

const ask = (video: string) => {
  asked.set(video, undefined)
  const answer = fetchStill(video).finally(() => running.delete(answer))
  running.add(answer)
}

const fetchStill = async (video: string) => {
  try {
    const address = encodeURIComponent(`https://vimeo.com/${video}`)
    const answer = await fetch(`https://vimeo.com/api/oembed.json?url=${address}`)
    const { thumbnail_url } = (await answer.json()) as { thumbnail_url?: string }
    asked.set(video, thumbnail_url)
  } catch {
    // A video without a picture is still a video.
  }
}

/** A still of the video, once it is known. */
export const stillOf = (url?: string | false) => {
  const video = videoOf(url)
  if (!video) return undefined
  if (video.site === 'youtube') return `https://img.youtube.com/vi/${video.id}/mqdefault.jpg`
  const name = [video.id, video.key].filter(Boolean).join('/')
  if (!asked.has(name)) ask(name)
  return asked.get(name)
}
