export { onVisibleCalendar } from './calendars'
export { manageable } from './items'
export { addSessions } from './liveSessions'
export { isMeant, ownTags, tagsOf } from './offered'
export {
  giveUpPlaces,
  joinSession,
  leaveSession,
  placesToCome,
  setParticipants,
  updateCalendars,
} from './participants'
export { takeOut } from './takePart'
export { vouchersForSessions } from './payers'
export { waitingDates } from './paying'
export { clientsWithUnpaidDates } from './unpaid'
export { paidBefore, pendingPayment, takePaymentOf, usableVouchers } from './placePayments'
