const YOUTUBE_MARKERS = /(?:youtu\.be\/|v\/|vi\/|u\/\w\/|embed\/|\/shorts\/|[?&]vi?=)/g

/** The id of the video behind an address, or "err". */
export const youtube_parser = (url?: string) => {
  const last = [...(url ?? '').matchAll(YOUTUBE_MARKERS)].at(-1)
  return last ? url!.slice(last.index + last[0].length).split(/[#&?]/)[0]! : 'err'
}

const VIMEO = /vimeo\.com\/(?:channels\/[A-z]+\/|groups\/[A-z]+\/videos\/)?(\d+)/g
export const vimeo_parser = (url?: string) => [...(url ?? '').matchAll(VIMEO)].at(-1)?.[1] ?? 'err'

export const isImage = (name?: string) => /\.(gif|jpe?g|tiff?|png|webp|bmp)$/i.test(name ?? '')
