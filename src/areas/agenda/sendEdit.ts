/**
 * Calls that edit meetings, reminders and private events. With the id of a series, they also edit the following dates.
 * Sessions have different calls for the form and for the calendar: see `items/saving.ts` and `moving/moving.ts`.
 */
import type { MethodArgs, MethodName } from '@/both/contract'
import { callQuietly } from '@/core/connection'
import { timeZone } from './sessions/sessions'

type Sent<Name extends MethodName> = MethodArgs<Name>[0]
/** The values before the edit, and whether to make the changes in a copy. */
type Options = Pick<Sent<'editCalEventProf'>, 'duplicate' | 'oldParticipants' | 'oldProfessionals' | 'start'>

const editMeeting = (
  calEventProfId: string,
  changes: Sent<'editCalEventProf'>['calEventProf'],
  options: Options,
  series?: string,
) => {
  if (!series) return callQuietly('editCalEventProf', { calEventProfId, calEventProf: changes, ...options })
  const ofSeries = { calEventProfRepeat: series, calEventProfUpdated: changes, timezone: timeZone() }
  return callQuietly('editRecurrentCalEventProf', { calEventProfId, ...ofSeries, ...options })
}

const editReminder = (
  reminderId: string,
  changes: Sent<'editRecurrentReminder'>['reminderUpdated'],
  options: Options & Pick<Sent<'editReminder'>, '_clientsTag'>,
  series?: string,
) => {
  if (!series) return callQuietly('editReminder', { reminder: { _id: reminderId, ...changes }, ...options })
  const ofSeries = { reminderRepeat: series, reminderUpdated: changes, timezone: timeZone() }
  return callQuietly('editRecurrentReminder', { reminderId, ...ofSeries, ...options })
}

const editPrivateEvent = (
  privateEventId: string,
  changes: Sent<'editRecurrentPrivateEvent'>['privateEventUpdated'],
  options: Options,
  series?: string,
) => {
  if (!series)
    return callQuietly('editPrivateEvent', { privateEvent: { _id: privateEventId, ...changes }, ...options })
  const ofSeries = { privateEventRepeat: series, privateEventUpdated: changes, timezone: timeZone() }
  return callQuietly('editRecurrentPrivateEvent', { privateEventId, ...ofSeries, ...options })
}

export const sendEdit = { calEventProf: editMeeting, reminder: editReminder, privateEvent: editPrivateEvent }
