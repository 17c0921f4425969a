import { isApple, phoneApp } from '@/core/phoneApp'
import { go } from '@/core/routing'
import { settings } from '@/core/settings'

export const openClub = () => {
  if (!phoneApp.isPresent || !settings.clubURL) return go('traloClubHome')
  if (isApple()) phoneApp.openInAppBrowser(settings.clubURL, '_blank', 'location=no')
  else phoneApp.openInAppBrowser(settings.clubURL, '_system', 'hideurlbar=yes')
}
