import type { Appointment, SentAppointment } from './contract/appointments'

/**
 * Returns the fields of an offer that users can edit. An offer contains the hours in which clients can book sessions.
 */
export const contentOfOffer = (offer: Appointment): Partial<SentAppointment> => {
  const { _id, timeZone: _zone, active: _active, removed: _removed, ...others } = offer
  const { createdAt: _created, updatedAt: _updated, categorySession, ...content } = others
  return { ...content, categorySession: categorySession && { _id: categorySession._id } }
}

/** Returns the link of an online session, and its source: "live" for a meeting, "session" for a video. */
export const linkOf = ({ joinURL, url, source, sessionSource }: Partial<SentAppointment>) => ({
  joinURL: joinURL ?? url,
  source: source ?? sessionSource,
})
