import { videoOf } from '@/both/videoAddress'
import { isApple, phoneApp } from '@/core/phoneApp'

/** The app on iPhones does not play this site's videos within a page. */
export const isShownOutside = (url: string) =>
  phoneApp.isPresent && isApple() && videoOf(url)?.site === 'vimeo'
