import { openAddress, phoneApp } from '@/core/phoneApp'
import { go } from '@/core/routing'
import { settings } from '@/core/settings'
import { professional } from '@/core/whoAmI'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    traloClubModal: true
  }
}

const addressOf = (page: string) => new URL(page, location.href).href
export const clubAddress = () => addressOf(settings.traloClubPageURL || '/lp-traloclub-main/')

/** Opens the page of the platform's club for professionals. The phone app opens this page in the phone's browser. */
export const enterClub = () => (phoneApp.isPresent ? openAddress(clubAddress()) : go('traloClubHome'))

/** Opens the club for its members, and a dialog with an invitation for all other professionals. */
export const openClub = () =>
  professional.value?.traloClub?.active
    ? enterClub()
    : openStandaloneDialog('traloClubModal', () => import('@/areas/club/traloClubModal.vue'))

export const openClubEvent = () =>
  openAddress(addressOf(settings.traloClubEventURL || '/lp-traloclub-launch-event/'))
