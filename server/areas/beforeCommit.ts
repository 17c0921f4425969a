/**
 * Lists what happens automatically when documents change, whichever method has changed them. To see what follows from a
 * change of a client, search for `Clients`. Functions that get all `changes` may concern any collection.
 *
 * Not listed is what these functions do besides the change itself:
 * - `changeSession` also updates the calendars of the participants.
 * - `removeItems`, which deletes sessions, also gives the used sessions back to the vouchers.
 * - `takeByHand`, which uses a session of a voucher by hand, also pays for an unpaid place of that day.
 * - `giveTags` also runs the automations of the client's new tags.
 */
import { refuseUnavailableIds } from '../rights/argumentIds'
import { refuseUnseenChanges } from '../connection/seen'
import { signOutFormerMembers } from '../rights/signIns'
import { checkAndDeleteFiles, deleteNewFilesIfUnused } from '../http/fileAccess'
import type { TableName } from '../store/serverTables'
import type { Change, ChangeOf } from '../store/store'
import { payWithVouchers } from './agenda/payWithVouchers'
import { tellAndRecordSessionChanges, tellWaitingClients } from './agenda/sessionChanges'
import { handOverUnreadMessages } from './chat/carers'
import { storeCareTimes } from './clients/careTimes'
import { unmarkConfirmedClients } from './clients/unconfirmedClients'
import { clearUnreadMarksOfFormerGroups } from './groups/unread'
import { limitLibrarySize } from './library/librarySize'
import { mailWaitingInvoices } from './payments'
import { updateGroupCalendars } from './programs/groupMoves'
import { announceNewTasks } from './settings/clientNotices'
import { giveMeasuresToNewClients } from './settings/measures'
import { tellOfTooManyClients } from './sign-up/places'
import { updateStartOffers } from './subscriptions/startOffers'
import { updateOwnerNames } from './team/ownerNames'
import { updateNextPlanVouchers } from './vouchers/nextPlanVouchers'

/**
 * The store calls this function with the changes of each transaction, before it saves them. The functions below can
 * refuse the transaction by throwing an error, or add writes to it. The store then calls `beforeCommit` again with
 * these writes, until there are no more.
 */
export function beforeCommit(changes: readonly Change[]) {
  const of = <Name extends TableName>(...names: Name[]) =>
    changes.filter(({ collection }) => names.includes(collection as Name)) as ChangeOf<Name>[]

  signOutFormerMembers(of('Professionals'))
  updateNextPlanVouchers(of('Clients', 'CardSubscriptions', 'SubscriptionPlans'))
  payWithVouchers(of('LiveSessions', 'Clients'))
  clearUnreadMarksOfFormerGroups(of('Clients'))
  handOverUnreadMessages(of('Clients'))
  storeCareTimes(of('Clients'))
  deleteNewFilesIfUnused(of('Images', 'Documents', 'VoiceNotes'))
  checkAndDeleteFiles(changes)
  limitLibrarySize(changes)
  updateGroupCalendars(of('Clients', 'CommunityGroups'))
  giveMeasuresToNewClients(of('Clients'))
  unmarkConfirmedClients(of('Clients', 'Users', 'Receipts', 'CardInvoices'))
  mailWaitingInvoices(of('Users'))
  tellOfTooManyClients(of('Users'))
  updateStartOffers(of('Clients', 'CalEvents', 'CalEventsNutrition', 'Reminders'))
  updateOwnerNames(of('Professionals'))
  tellAndRecordSessionChanges(of('LiveSessions'))
  tellWaitingClients(of('Clients'))
  announceNewTasks(of('CalEvents', 'CalEventsNutrition'))
  refuseUnavailableIds(changes)
  refuseUnseenChanges(changes)
}
