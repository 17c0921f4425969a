import type { AgendaKind } from '@/both/agendaKinds'
import { callQuietly } from '@/core/connection'

const REMOVE: Record<AgendaKind, (id: string, seriesId?: string) => Promise<unknown>> = {
  liveSession: (id, seriesId) => callQuietly('deleteMeeting', id, seriesId),
  calEventProf: (id, seriesId) => callQuietly('deleteCalEventProf', id, seriesId),
  reminder: (id, seriesId) => callQuietly('deleteReminders', id, seriesId),
  privateEvent: (id, seriesId) => callQuietly('deletePrivateEvent', id, seriesId),
}

/** Deletes one item or, with the id of its series, also all future dates of the series. */
export const removeItem = (type: AgendaKind, id: string, seriesId?: string) => REMOVE[type](id, seriesId)
