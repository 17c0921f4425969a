/** Methods that give an item of the library to many clients at once, or take it from them. */
import { z } from 'zod'
import { addedLater, day, done, idOf, list, method, moment, MOST_CLIENTS, publication, text } from './define'
import { planDays } from './nutritionEvents'
import { offset } from './programs'

const clients = list(idOf('Clients'), MOST_CLIENTS)
/**
 * The ids or names of tags. If there are any, only these tags select the clients, and the ids of clients are ignored.
 */
const tags = list(text(200), 200)

const item = z.object({
  _id: idOf('Workouts')
    .or(idOf('Programs'))
    .or(idOf('NutritionPlans'))
    .or(idOf('Forms'))
    .or(idOf('FilesForClients')),
})

const itemOfClients = {
  unassignId: idOf('Workouts').or(idOf('Programs')).or(idOf('NutritionPlans')).or(idOf('FilesForClients')),
  type: z.enum(['workout', 'program', 'nutritionPlan', 'document']),
  /**
   * For items on the calendar: only finds clients who have the item on or after this date. If `day` is set, `day` is
   * used instead.
   */
  date: moment,
  day: day.optional(),
  _search: text(200).optional(),
}

/**
 * Pages of older versions do not send `days`. Instead, `weekDaysArray` says for each weekday whether it is chosen,
 * beginning with Sunday, and `toDateRepeat` is the last day. The server then calculates the days.
 */
const daysOfOlderPages = {
  days: addedLater(planDays.days),
  weekDaysArray: list(z.boolean().nullish(), 7).optional(),
  toDateRepeat: moment.optional(),
}

export const methods = {
  /**
   * Gives an item to many clients, and returns their number. With `allClientsCheck`, all clients get the item except
   * `selectedClients`.
   */
  assignMassiveEvents: method(
    'team',
    [
      z.object({
        /** The word for the kind of item in any language, such as "workout". */
        typeEvent: text(100),
        event: item,
        selectedClients: clients,
        allClientsCheck: z.boolean(),
        filterTags: tags,
        assignAndOr: addedLater(z.enum(['and', 'or'])),
        /** The first day, for items that are planned on the calendar. */
        dateObject: moment.optional(),
        offset: offset.optional(),
        /** For a nutrition plan: the days for which it is planned, if any. */
        repeatDates: z.object({ ...planDays, ...daysOfOlderPages }).optional(),
        repeatValue: z.boolean().optional(),
      }),
    ],
    z.number(),
  ),
  /**
   * Returns the plans, products and tags whose automations give the item to clients, directly or as part of a group of
   * nutrition plans.
   */
  automaticGivers: method(
    'team',
    [idOf('Programs').or(idOf('NutritionPlans')).or(idOf('GroupsPlanNutri')).or(idOf('Forms'))],
    z.array(z.object({ kind: z.enum(['plan', 'product', 'tag']), name: z.string() })),
  ),
  /** Returns the tags of all clients who have the item. */
  getCalEventsClients: method('team', [z.object(itemOfClients)], z.array(z.string())),
  /** Takes the item from the clients in `clientsId` or, with `inverseSearch`, from all others. Completed tasks stay. */
  removeClientCalEvents: method(
    'team',
    [
      z.object({
        libraryEventId: itemOfClients.unassignId,
        type: itemOfClients.type,
        date: itemOfClients.date,
        day: itemOfClients.day,
        clientsId: clients,
        inverseSearch: z.boolean().optional(),
        selectedTags: tags,
      }),
    ],
    done,
  ),
}

export const publications = {
  /**
   * The clients who have the item, except `_selectedIds`. With tags, only clients who have one of the tags. Also sends
   * the number of all matches.
   */
  clientsMassiveUnasign: publication(
    'team',
    [
      z.object({
        ...itemOfClients,
        limit: z.number().int().positive(),
        selectedTags: tags,
        _selectedIds: clients,
      }),
    ],
    ['Clients'],
    ['clientsAllCount'],
  ),
}
