import type { AgendaKind } from '@/both/agendaKinds'
import { callQuietly } from '@/core/connection'

const removeSession = async (id: string, seriesId?: string) => {
  await callQuietly('deleteMeeting', id, seriesId)
  void callQuietly('deleteMeetingEmails', id).catch(reason =>
    console.error('The participants could not be told:', reason),
  )
}

const REMOVE: Record<AgendaKind, (id: string, seriesId?: string) => Promise<unknown>> = {
  liveSession: removeSession,
  calEventProf: (id, seriesId) => callQuietly('deleteCalEventProf', id, seriesId),
  reminder: (id, seriesId) => callQuietly('deleteReminders', id, seriesId),
  privateEvent: (id, seriesId) => callQuietly('deletePrivateEvent', id, seriesId),
}

/** Deletes one item or, with the id of its series, all dates. */
export const removeItem = (type: AgendaKind, id: string, seriesId?: string) => REMOVE[type](id, seriesId)
