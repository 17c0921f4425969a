import type { Appointment, SentAppointment } from './contract/appointments'

/** Of a stored offer, what the page sends of one: with that an edit begins. */
export const contentOfOffer = (offer: Appointment): Partial<SentAppointment> => {
  const { _id, timeZone: _zone, active: _active, removed: _removed, ...others } = offer
  const { createdAt: _created, updatedAt: _updated, categorySession, ...content } = others
  return { ...content, categorySession: categorySession && { _id: categorySession._id } }
}

/** What opens online, and whether that is a meeting or a video. */
export const linkOf = ({ joinURL, url, source, sessionSource }: Partial<SentAppointment>) => ({
  joinURL: joinURL ?? url,
  source: source ?? sessionSource,
})
