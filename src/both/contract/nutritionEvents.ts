import { z } from 'zod'
import { MOST_DAYS, REPETITION } from '../repeatedDays'
import {
  addedLater,
  day,
  done,
  id,
  idOf,
  keyOf,
  list,
  referenceId,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'

/** A nutrition plan on a day of a client's calendar. */
export const calEventNutritionShape = z.looseObject({
  _id: idOf('CalEventsNutrition'),
  clientId: id,
  /** The professional id of the person who planned the event. */
  professionalId: id,
  type: z.literal('nutritionPlan'),
  /** The name of the nutrition plan when the event was created. */
  title: z.string(),
  /** The id of the client's own copy of the plan. */
  nutritionPlanId: id,
  day: day.optional(),
  /** A moment on the planned day, usually noon. */
  date: moment,
  completed: z.boolean(),
  removed: z.boolean().optional(),
  /** The id of the series, the same for all of its days. */
  repeatNutrition: z.string().optional(),
  /** The weekdays and the last day of a series: "L,X hasta 05/11/2024". */
  daysRepeat: z.string().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})
export type CalEventNutrition = Shape<typeof calEventNutritionShape>

/** The days for which a nutrition plan is planned. If the days are a series, `daysRepeat` describes its rule. */
export const planDays = {
  days: list(day, MOST_DAYS),
  daysRepeat: text(40).regex(REPETITION).optional(),
}
const event = z.object({ _id: idOf('CalEventsNutrition') })
const place = { date: moment, day: day.optional() }

export const methods = {
  /** Plans one of the client's nutrition plans for a day, or for all days of a series. */
  addEventNutritionToClient: method(
    'team',
    [z.object({ clientId: idOf('Clients'), nutritionPlanId: referenceId, ...planDays })],
    done,
  ),
  removeEventNutritionToClient: method('team', [z.object({ _calEventNutrition: event })], done),
  /** Removes all days of a series from the calendar, except completed ones. */
  removeRepeatEventNutritionToClient: method(
    'team',
    [keyOf('CalEventsNutrition', 'repeatNutrition', 64)],
    done,
  ),
  /**
   * Moves an event to another day. The last argument is the day before the edit. Pages of older versions only change
   * `date`. The server then uses the day of this date.
   */
  updateEventNutriToClient: method(
    'team',
    [event.extend(place), idOf('CalEventsNutrition'), addedLater(z.object(place))],
    done,
  ),
}

export const publications = {
  /** All days for which the client has a nutrition plan. */
  calEventsNutrition: publication('team', [idOf('Clients')], ['CalEventsNutrition']),
}
