import { z } from 'zod'
import { isWithin } from '../bounds'
import { added, day, idOf, list, mentioned, moment, MOST_CLIENTS, text, type Shape } from './define'
import { sessionTypeCopy } from './sessionTypes'

// What sessions and the other things on an agenda have in common when they are sent.
export const title = text(500)
export const seriesId = text(100)
export const memberId = idOf('Professionals')
export const members = list(memberId, 500)
export const participants = list(idOf('Clients'), MOST_CLIENTS)
export const timeZone = text(100)
/** How many there are of a session; 0 or empty for as many as are wanted. */
export const places = z.union([z.number(), text(10)]).refine(isWithin({ max: 1_000_000 }))
/** The other dates of a series: all of it is made, or nothing. */
export const otherDates = list(z.object({ day: day.optional(), date: moment }), 400).optional()
export const clientTags = list(idOf('Tags'), 200)

const words = text().nullish()
const flag = z.boolean().nullish()
const ids = list(mentioned, 500)
/** Of an item in a series, when any of its dates was last changed or booked: worked out for whoever opens one. */
export const ofSeries = { seriesUpdatedAt: moment.optional() }

/** The item as it was stored when the editor began. */
const begun = z.object({
  ...ofSeries,
  owner: mentioned.nullish(),
  title: words,
  details: words,
  day: day.nullish(),
  date: moment.nullish(),
  /**
   * Where it stood when its editor was opened: the other dates of a series move by as much as it has moved since, though a
   * colleague has moved this one alone meanwhile, and whoever edits has heard of it.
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
export type Begun = Shape<typeof begun>

/** Whom the editor began with: only who was added or taken out since changes, whoever has joined meanwhile stays. */
export const startedWith = {
  oldParticipants: list(text(64), MOST_CLIENTS).optional(),
  oldProfessionals: list(text(64), 500).optional(),
  /** What others have changed since is not overwritten. */
  start: added(begun),
}
/** Of an edit: what is not sent stays. The copy of an item leaves the item as it is, and belongs to no series. */
export const asCopy = { duplicate: z.boolean().optional(), ...startedWith }
/** Moves every date of a series by as much as this one, on the clocks of the time zone. */
export const onClocks = { timezone: timeZone.optional(), ...startedWith }
