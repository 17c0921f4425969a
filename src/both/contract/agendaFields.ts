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
/** All dates of a new series except the first date. The server creates either the whole series or nothing. */
export const otherDates = list(z.object({ day: day.optional(), date: moment }), 400).optional()
export const clientTags = list(idOf('Tags'), 200)

const words = text().nullish()
const flag = z.boolean().nullish()
const ids = list(referenceId, 500)
/**
 * The time of the last change or booking in the whole series. Not stored: the server adds this field when it sends a
 * single item.
 */
export const ofSeries = { seriesUpdatedAt: moment.optional() }

/**
 * The item as it was when the user began to edit it. Every field that can be edited must be here. Otherwise, the server
 * takes each change of this field for a conflict with another user.
 */
const itemAtStart = z.object({
  ...ofSeries,
  owner: referenceId.nullish(),
  title: words,
  details: words,
  day: day.nullish(),
  date: moment.nullish(),
  /**
   * The item's date when the form was opened. The other dates of the series move by the difference between this date
   * and the item's new date.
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
 * The participants as they were when the user began to edit. The server only adds and removes the people whom the user
 * has added and removed, so that clients who have booked since then keep their places.
 */
export const startedWith = {
  oldParticipants: list(text(64), MOST_CLIENTS).optional(),
  oldProfessionals: list(text(64), 500).optional(),
  /** The item as it was when the user began to edit it. Needed to merge changes by other users. */
  start: addedLater(itemAtStart),
}
/**
 * For edits of a single item. Missing fields stay unchanged. With `duplicate`, the item stays as it is, and the changes
 * are made in a new copy outside of the series.
 */
export const singleEdit = { duplicate: z.boolean().optional(), ...startedWith }
/**
 * For edits of a series. The following items of the series move by as much as the edited item. They keep their time of
 * day in `timezone`, also when daylight saving time begins or ends.
 */
export const seriesEdit = { timezone: timeZone.optional(), ...startedWith }
