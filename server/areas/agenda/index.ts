export { onVisibleCalendar } from './calendars'
export { manageable } from './items'
export { addSessions } from './liveSessions'
export { matchesTags, findTagIds, tagsOf } from './sessionTags'
export {
  cancelFuturePlaces,
  joinSession,
  leaveSession,
  placesToCome,
  setParticipants,
  updateCalendars,
} from './participants'
export { removeParticipant } from './participantMethods'
export { vouchersForSessions } from './vouchersForSessions'
export { sessionsAwaitingVoucher } from './payWithVouchers'
export { clientsWithUnpaidDates } from './unpaid'
export { findKeptPayment, pendingPayment, moveKeptPayment, usableVouchers } from './placePayments'
