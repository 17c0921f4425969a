import { videoOf } from '@/both/videoAddress'
import { webAddress } from '@/both/webAddress'
import { isApple, phoneApp } from '@/core/phoneApp'

/**
 * Returns whether a video has to open outside of the page. This applies to sites without a known player. It also
 * applies to Vimeo in the iPhone app, which cannot play Vimeo videos within a page.
 */
export const isShownOutside = (url?: string | false) => {
  if (!url || !webAddress(url)) return false
  const video = videoOf(url)
  return !video || (video.site === 'vimeo' && phoneApp.isPresent && isApple())
}
