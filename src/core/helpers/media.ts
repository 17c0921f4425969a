const YOUTUBE = /^.*(?:youtu\.be\/|v\/|vi\/|u\/\w\/|embed\/|\/shorts\/|[?&]vi?=)([^#&?]*)/s
const VIMEO = /^.*vimeo\.com\/(?:channels\/[A-z]+\/|groups\/[A-z]+\/videos\/)?(\d+)/s

/** The id of the video behind an address, or "err". */
export const youtube_parser = (url?: string) => YOUTUBE.exec(url ?? '')?.[1] ?? 'err'
export const vimeo_parser = (url?: string) => VIMEO.exec(url ?? '')?.[1] ?? 'err'

export const isImage = (name?: string) => /\.(gif|jpe?g|tiff?|png|webp|bmp)$/i.test(name ?? '')
