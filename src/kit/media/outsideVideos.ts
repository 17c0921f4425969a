import { videoOf } from '@/both/videoAddress'
import { webAddress } from '@/both/webAddress'
import { isApple, phoneApp } from '@/core/phoneApp'

/** Where no player can show a video: on other sites, and on iPhones, whose app does not play Vimeo within a page. */
export const isShownOutside = (url?: string | false) => {
  if (!url || !webAddress(url)) return false
  const video = videoOf(url)
  return !video || (video.site === 'vimeo' && phoneApp.isPresent && isApple())
}
