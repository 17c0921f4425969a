export { vimeo_parser, youtube_parser } from '@/both/videoAddress'

export const isImage = (name?: string) => /\.(gif|jpe?g|tiff?|png|webp|bmp)$/i.test(name ?? '')
