/** Opens the pages and dialogs for bookings. The refs in this file contain the data that the dialogs show. */
import { shallowRef } from 'vue'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Appointment } from '@/both/contract/appointments'
import { go } from '@/core/routing'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    selectSessionVoucher: true
    viewAppointment: true
    bookSessionsFilter: true
  }
}

/** For clients: opens a session that the client can book or has booked. */
export const openLiveSession = (session: string) => go('liveSessionViewClient', undefined, { session })

interface VoucherChoice {
  session: Pick<LiveSession, 'date' | 'duration' | 'categorySession'>
  /** Books the session, and pays with the voucher. */
  book: (voucherId: string) => Promise<unknown>
  /** Called after the booking, for example to open another page. */
  booked?: () => unknown
}
export const voucherChoice = shallowRef<VoucherChoice>()

interface ViewedOffer {
  offer: Omit<Appointment, '_id' | 'active' | 'createdAt'>
  /** Saves the offer. If undefined, the dialog only shows the offer. */
  save?: () => Promise<unknown>
}
export const viewedOffer = shallowRef<ViewedOffer>()

/** For trainers: shows an appointment offer, stored or not yet saved. */
export const openOwnOffer = (opened: ViewedOffer) => {
  viewedOffer.value = opened
  void openStandaloneDialog('viewAppointment', () => import('./viewAppointment.vue'))
}

export const openOffer = (appointmentId: string) => go('appointmentViewClient', { appointmentId })

/** Lets the client choose the voucher that pays for a session, then books the session. */
export const openVoucherChoice = (opened: VoucherChoice) => {
  voucherChoice.value = opened
  void openStandaloneDialog('selectSessionVoucher', () => import('./selectSessionVoucher.vue'))
}

export const openSessionFilter = () =>
  openStandaloneDialog('bookSessionsFilter', () => import('./bookSessionsFilter.vue'))
