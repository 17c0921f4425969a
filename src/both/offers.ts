import type { Appointment, SentAppointment } from './contract/appointments'

/** Of a stored offer, what the page sends of one: with that an edit begins. */
export const contentOfOffer = (offer: Appointment): Partial<SentAppointment> => {
  const { _id, timeZone, active, removed, createdAt, updatedAt, categorySession, ...content } = offer
  return { ...content, categorySession: categorySession && { _id: categorySession._id } }
}
