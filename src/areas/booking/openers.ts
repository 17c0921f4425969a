import { shallowRef } from 'vue'
import type { LiveSession } from '@/both/contract/agenda'
import { go } from '@/core/routing'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    selectSessionVoucher: true
    bookSessionsFilter: true
  }
}

/** For clients: a session that they take part in or can book. */
export const openLiveSession = (session: string) => go('liveSessionViewClient', undefined, { session })

interface Paying {
  session: LiveSession
  booked: () => void
}
export const paying = shallowRef<Paying>()

/** Lets the client choose the voucher that pays for a session, and books it. */
export const openVoucherChoice = (opened: Paying) => {
  paying.value = opened
  void openBeside('selectSessionVoucher', () => import('./selectSessionVoucher.vue'))
}

export const openSessionFilter = () =>
  openBeside('bookSessionsFilter', () => import('./bookSessionsFilter.vue'))
