import { Images } from '@/collections'
import { getLang } from '@/core/helpers/lang'
import { stillOf } from './videoSites'

type Address = string | false | null
type Pictures = readonly string[] | false | null

/** The fields in which exercises, items of workouts and members of supersets store their pictures. */
export interface Pictured {
  readonly thumbnailUrl?: string
  readonly supersetThumbnailUrl?: string
  readonly url?: Address
  readonly url_provisional?: Address
  readonly supersetUrl_provisional?: Address
  readonly images?: Pictures
  readonly images_provisional?: Pictures
  readonly supersetImages_provisional?: Pictures
}

const linkOfUpload = (pictures?: Pictures) =>
  pictures && pictures[0] ? Images.findOne(pictures[0])?.link : undefined

const noPicture = () => (getLang() === 'en' ? '/img/no_video_en.png' : '/img/no_video.jpg')

/** The address of a neutral picture, for a picture that exists but cannot be loaded. */
export const UNKNOWN_PICTURE = '/img/picture.png'

/**
 * Returns the address of the first picture that is available: a stored thumbnail, a still of the video, or an upload.
 * If there is neither a picture nor a video, returns `fallback`.
 */
export const exerciseImage = (exercise: Pictured, fallback = noPicture()) => {
  const { url, url_provisional, supersetUrl_provisional } = exercise
  const stills = [url, url_provisional, supersetUrl_provisional].map(address => address && stillOf(address))
  const uploads = [exercise.images, exercise.images_provisional, exercise.supersetImages_provisional]
  return (
    exercise.thumbnailUrl ||
    exercise.supersetThumbnailUrl ||
    stills.find(Boolean) ||
    uploads.map(linkOfUpload).find(Boolean) ||
    (exerciseVideo(exercise) || uploads.some(pictures => pictures && pictures.length)
      ? UNKNOWN_PICTURE
      : fallback)
  )
}

/**
 * Returns the address of an exercise's video. In a workout, each item has its own copy of this address, which is
 * preferred.
 */
export const exerciseVideo = ({ url_provisional, supersetUrl_provisional, url }: Pictured) =>
  supersetUrl_provisional || url_provisional || url || undefined
