import { shallowRef } from 'vue'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Appointment } from '@/both/contract/appointments'
import { go } from '@/core/routing'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    selectSessionVoucher: true
    viewAppointment: true
    bookSessionsFilter: true
  }
}

/** For clients: a session that they take part in or can book. */
export const openLiveSession = (session: string) => go('liveSessionViewClient', undefined, { session })

interface Paying {
  session: Pick<LiveSession, 'date' | 'duration' | 'categorySession'>
  /** Books it with the voucher of this id. */
  book: (voucherId: string) => Promise<unknown>
  /** Leads on once it is booked. */
  booked?: () => unknown
}
export const paying = shallowRef<Paying>()

interface ViewedOffer {
  offer: Omit<Appointment, '_id' | 'active' | 'createdAt'>
  /** Stores it; without this it is only looked at. */
  save?: () => Promise<unknown>
}
export const viewedOffer = shallowRef<ViewedOffer>()

/** For trainers: hours that are offered, or are about to be. */
export const openOwnOffer = (opened: ViewedOffer) => {
  viewedOffer.value = opened
  void openBeside('viewAppointment', () => import('./viewAppointment.vue'))
}

export const openOffer = (appointmentId: string) => go('appointmentViewClient', { appointmentId })

/** Lets the client choose the voucher that pays for a session, and books it. */
export const openVoucherChoice = (opened: Paying) => {
  paying.value = opened
  void openBeside('selectSessionVoucher', () => import('./selectSessionVoucher.vue'))
}

export const openSessionFilter = () =>
  openBeside('bookSessionsFilter', () => import('./bookSessionsFilter.vue'))
