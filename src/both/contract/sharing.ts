import { z } from 'zod'
import { addedLater, day, done, idOf, list, method, moment, MOST_CLIENTS, publication, text } from './define'
import { planDays } from './nutritionEvents'
import { offset } from './programs'

// Methods that give an item of the library to many clients at once, or take it from them.

const clients = list(idOf('Clients'), MOST_CLIENTS)
/** The ids or names of tags. If there are any, the clients with these tags are meant, not the named clients. */
const tags = list(text(200), 200)

const item = z.object({
  _id: idOf('Workouts')
    .or(idOf('Programs'))
    .or(idOf('NutritionPlans'))
    .or(idOf('Forms'))
    .or(idOf('FilesForClients')),
})

const held = {
  unassignId: idOf('Workouts').or(idOf('Programs')).or(idOf('NutritionPlans')).or(idOf('FilesForClients')),
  type: z.enum(['workout', 'program', 'nutritionPlan', 'document']),
  /** Only from this day on. `day` has priority if it is sent. */
  date: moment,
  day: day.optional(),
  _search: text(200).optional(),
}

/** Older pages send the weekdays, beginning with Sunday, and the end. The server then calculates the days. */
const unnamedDays = {
  days: addedLater(planDays.days),
  weekDaysArray: list(z.boolean().nullish(), 7).optional(),
  toDateRepeat: moment.optional(),
}

export const methods = {
  /** `allClientsCheck`: gives the item to all clients except the named ones. Returns how many clients get it. */
  assignMassiveEvents: method(
    'team',
    [
      z.object({
        /** The name of the kind of item, in any language. */
        typeEvent: text(100),
        event: item,
        selectedClients: clients,
        allClientsCheck: z.boolean(),
        filterTags: tags,
        assignAndOr: addedLater(z.enum(['and', 'or'])),
        /** The day, for items that are planned for a day. */
        dateObject: moment.optional(),
        offset: offset.optional(),
        /** For a nutrition plan: the days for which it is planned, if any. */
        repeatDates: z.object({ ...planDays, ...unnamedDays }).optional(),
        repeatValue: z.boolean().optional(),
      }),
    ],
    z.number(),
  ),
  /** Returns the plans, products and tags whose automations give the item to clients, alone or in a group. */
  automaticGivers: method(
    'team',
    [idOf('Programs').or(idOf('NutritionPlans')).or(idOf('GroupsPlanNutri')).or(idOf('Forms'))],
    z.array(z.object({ kind: z.enum(['plan', 'product', 'tag']), name: z.string() })),
  ),
  /** Returns the tags of the clients who have the item. */
  getCalEventsClients: method('team', [z.object(held)], z.array(z.string())),
  /** Takes the item from the named clients or, with `inverseSearch`, from all but them. Completed tasks stay. */
  removeClientCalEvents: method(
    'team',
    [
      z.object({
        libraryEventId: held.unassignId,
        type: held.type,
        date: held.date,
        day: held.day,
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
   * One page of the clients who have the item, except `_selectedIds`. With tags, only clients who have one of them. The
   * count is the number of all matches.
   */
  clientsMassiveUnasign: publication(
    'team',
    [z.object({ ...held, limit: z.number().int().positive(), selectedTags: tags, _selectedIds: clients })],
    ['Clients'],
    ['clientsAllCount'],
  ),
}
