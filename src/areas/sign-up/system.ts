import { isApple } from '@/core/phoneApp'

/**
 * Returns the operating system of a device. Checks for Windows phones first, because their user agent also contains
 * "Android".
 */
export const systemOf = (device: Pick<Navigator, 'userAgent' | 'maxTouchPoints'>) => {
  if (/windows phone/i.test(device.userAgent)) return 'windowsPhone'
  if (/android/i.test(device.userAgent)) return 'android'
  return isApple(device as Navigator) ? 'ios' : 'other'
}
