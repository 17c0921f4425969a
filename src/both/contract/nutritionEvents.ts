import { z } from 'zod'
import { MOST_DAYS, REPETITION } from '../repeatedDays'
import {
  added,
  day,
  done,
  id,
  idOf,
  keyOf,
  list,
  mentioned,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'

/** One of a client's nutrition plans, put on a day. */
export const calEventNutritionShape = z.looseObject({
  _id: idOf('CalEventsNutrition'),
  clientId: id,
  /** Whoever has put it there. */
  professionalId: id,
  type: z.literal('nutritionPlan'),
  /** The plan's name at that time. */
  title: z.string(),
  /** Of the plan among the client's own. */
  nutritionPlanId: id,
  day: day.optional(),
  /** The noon of its day. */
  date: moment,
  completed: z.boolean(),
  removed: z.boolean().optional(),
  /** The same for all days of a series. */
  repeatNutrition: z.string().optional(),
  /** The letters of its weekdays, and until when: "L,X hasta 05/11/2024". */
  daysRepeat: z.string().optional(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})
export type CalEventNutrition = Shape<typeof calEventNutritionShape>

/** When a plan is followed; for a series, with its rule. */
export const planDays = {
  days: list(day, MOST_DAYS),
  daysRepeat: text(40).regex(REPETITION).optional(),
}
const event = z.object({ _id: idOf('CalEventsNutrition') })
const place = { date: moment, day: day.optional() }

export const methods = {
  /** Puts one of the client's plans on a day, or on all days of a series with its rule. */
  addEventNutritionToClient: method(
    'team',
    [z.object({ clientId: idOf('Clients'), nutritionPlanId: mentioned, ...planDays })],
    done,
  ),
  removeEventNutritionToClient: method('team', [z.object({ _calEventNutrition: event })], done),
  /** Takes all days of a series off the calendar, but for those that are done. */
  removeRepeatEventNutritionToClient: method(
    'team',
    [keyOf('CalEventsNutrition', 'repeatNutrition', 64)],
    done,
  ),
  /** Of the event that is sent, a new day counts, or else that of its date. Last comes where it was at the start. */
  updateEventNutriToClient: method(
    'team',
    [event.extend(place), idOf('CalEventsNutrition'), added(z.object(place))],
    done,
  ),
}

export const publications = {
  /** On whatever day. */
  calEventsNutrition: publication('team', [idOf('Clients')], ['CalEventsNutrition']),
}
