import { z } from 'zod'
import { day, idOf, list, MOST_CLIENTS, text } from './define'

// What sessions and the other things on an agenda have in common when they are sent.
export const title = text(500)
export const seriesId = text(100)
export const memberId = idOf('Professionals')
export const members = list(memberId, 500)
export const participants = list(idOf('Clients'), MOST_CLIENTS)
export const timeZone = text(100)
/** The other dates of a series: all of it is made, or nothing. */
export const otherDates = list(z.object({ day: day.optional(), date: z.date() }), 400).optional()
export const clientTags = list(idOf('Tags'), 200)

/** Whom the editor began with: only who was added or taken out since changes, whoever has joined meanwhile stays. */
export const startedWith = {
  oldParticipants: list(text(64), MOST_CLIENTS).optional(),
  oldProfessionals: list(text(64), 500).optional(),
}
/** Of an edit: what is not sent stays. The copy of an item leaves the item as it is, and belongs to no series. */
export const asCopy = { duplicate: z.boolean().optional(), ...startedWith }
/** Moves every date of a series by as much as this one, on the clocks of the time zone. */
export const onClocks = { timezone: timeZone.optional(), ...startedWith }
