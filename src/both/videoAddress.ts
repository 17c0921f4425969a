const YOUTUBE = /^.*(?:youtu\.be\/|v\/|vi\/|u\/\w\/|embed\/|\/shorts\/|[?&]vi?=)([^#&?]*)/s
const VIMEO = /^.*vimeo\.com\/(?:channels\/[A-z]+\/|groups\/[A-z]+\/videos\/)?(\d+)/s

/**
 * Finds addresses of YouTube. `youtube_parser` also returns an id for other sites, such as "facebook.com/watch?v=1".
 */
const YOUTUBE_SITE = /youtu\.?be/i

/** Returns the id of the video in a web address, or "err". */
export const youtube_parser = (url?: string) => YOUTUBE.exec(url ?? '')?.[1] ?? 'err'
export const vimeo_parser = (url?: string) => VIMEO.exec(url ?? '')?.[1] ?? 'err'

/** Finds the key in the address of an unlisted Vimeo video. */
const VIMEO_KEY = /vimeo\.com\/\d+(?:\/|\?(?:.*&)?h=)([\da-f]+)/

export interface Video {
  site: 'youtube' | 'vimeo'
  id: string
  key?: string
}

/** Returns the video of a web address, or undefined if the site is not supported. */
export const videoOf = (url?: string | false): Video | undefined => {
  if (!url) return undefined
  for (const [site, parse] of [
    ['youtube', youtube_parser],
    ['vimeo', vimeo_parser],
  ] as const) {
    if (site === 'youtube' && !YOUTUBE_SITE.test(url)) continue
    const id = parse(url)
    if (!/^[\w-]+$/.test(id) || id === 'err') continue
    const key = site === 'vimeo' ? VIMEO_KEY.exec(url)?.[1] : undefined
    return { site, id, ...(key && { key }) }
  }
}
