import { z } from 'zod'
import { isWithin } from '../bounds'
import { addedLater, day, idOf, list, referenceId, moment, MOST_CLIENTS, text, type Shape } from './define'
import { sessionTypeCopy } from './sessionTypes'

// Fields that the methods for sessions, meetings, reminders and private events have in common.
export const title = text(500)
export const seriesId = text(100)
export const memberId = idOf('Professionals')
export const members = list(memberId, 500)
export const participants = list(idOf('Clients'), MOST_CLIENTS)
export const timeZone = text(100)
/** How many people can take part in a session. 0 or empty: no limit. */
export const places = z.union([z.number(), text(10)]).refine(isWithin({ max: 1_000_000 }))
/** The other dates of a series. Either all dates are created, or none. */
export const otherDates = list(z.object({ day: day.optional(), date: moment }), 400).optional()
export const clientTags = list(idOf('Tags'), 200)

const words = text().nullish()
const flag = z.boolean().nullish()
const ids = list(referenceId, 500)
/**
 * When any date of the series was last changed or booked. Not stored: the server adds this field when an item is
 * opened.
 */
export const ofSeries = { seriesUpdatedAt: moment.optional() }

/** The stored item when the user began to edit it. */
const itemAtStart = z.object({
  ...ofSeries,
  owner: referenceId.nullish(),
  title: words,
  details: words,
  day: day.nullish(),
  date: moment.nullish(),
  /**
   * The item's date when the editor was opened. The other dates of the series move by the difference between this date
   * and the new one, even if a colleague has moved the item in the meantime.
   */
  opened: z.object({ day: day.nullish(), date: moment }).optional(),
  duration: z.number().nullish(),
  allDay: flag,
  sessionType: words,
  source: words,
  url: words,
  joinURL: words,
  location: words,
  image: words,
  categorySession: sessionTypeCopy.partial().nullish(),
  public: flag,
  limit: z.union([z.number(), text(10)]).nullish(),
  useVoucher: flag,
  tags: z.union([z.literal('public'), ids]).nullish(),
  tagsLogic: words,
  visibilityPublic: flag,
  publicName: words,
  inverseSearch: flag,
  clientsTag: ids.nullish(),
})
export type ItemAtStart = Shape<typeof itemAtStart>

/**
 * The participants when the user began to edit. The server only adds and removes those whom the user has added or
 * removed since, so that people who joined in the meantime stay.
 */
export const startedWith = {
  oldParticipants: list(text(64), MOST_CLIENTS).optional(),
  oldProfessionals: list(text(64), 500).optional(),
  /** The item when the user began to edit. Changes that others have made since then are not overwritten. */
  start: addedLater(itemAtStart),
}
/**
 * For edits of a single date. Fields that are not sent stay unchanged. `duplicate` leaves the item as it is, and
 * creates a copy with the changes, outside of any series.
 */
export const singleEdit = { duplicate: z.boolean().optional(), ...startedWith }
/**
 * For edits of a series. The following dates move by as much as the edited one. The time zone decides at which hour
 * they are after a change of the clocks.
 */
export const seriesEdit = { timezone: timeZone.optional(), ...startedWith }
