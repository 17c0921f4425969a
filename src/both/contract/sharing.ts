import { z } from 'zod'
import { added, day, done, idOf, list, method, moment, MOST_CLIENTS, publication, text } from './define'
import { planDays } from './nutritionEvents'
import { offset } from './programs'

// Items of the library, given to many clients at once and taken off their calendars again.

const clients = list(idOf('Clients'), MOST_CLIENTS)
/** Ids or names. When there are any, the clients with these tags are meant, and no others. */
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
  /** From the day of this moment on, or from the one that is named. */
  date: moment,
  day: day.optional(),
  _search: text(200).optional(),
}

/** Older pages name the weekdays, from Sunday, and the end, and leave it to the server to find the days. */
const unnamedDays = {
  days: added(planDays.days),
  weekDaysArray: list(z.boolean().nullish(), 7).optional(),
  toDateRepeat: moment.optional(),
}

export const methods = {
  /** The clients are those who are named or, with `allClientsCheck`, all but them. Gives how many get it. */
  assignMassiveEvents: method(
    'team',
    [
      z.object({
        /** The word for the kind of item, in any language. */
        typeEvent: text(100),
        event: item,
        selectedClients: clients,
        allClientsCheck: z.boolean(),
        filterTags: tags,
        assignAndOr: added(z.enum(['and', 'or'])),
        /** The day, for what stands on one. */
        dateObject: moment.optional(),
        offset: offset.optional(),
        /** For a nutrition plan, if that is known already. */
        repeatDates: z.object({ ...planDays, ...unnamedDays }).optional(),
        repeatValue: z.boolean().optional(),
      }),
    ],
    z.number(),
  ),
  /** What gives an item of the library by itself, also within a group of nutrition plans. */
  automaticGivers: method(
    'team',
    [idOf('Programs').or(idOf('NutritionPlans')).or(idOf('GroupsPlanNutri')).or(idOf('Forms'))],
    z.array(z.object({ kind: z.enum(['plan', 'product', 'tag']), name: z.string() })),
  ),
  /** The tags of those who have the item. */
  getCalEventsClients: method('team', [z.object(held)], z.array(z.string())),
  /** From the named clients or, with `inverseSearch`, from all but them. What is done stays. */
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
   * One page of the clients who have the item, and how many there are altogether; with tags, of those who carry one
   * of them. `_selectedIds` are left out.
   */
  clientsMassiveUnasign: publication(
    'team',
    [z.object({ ...held, limit: z.number().int().positive(), selectedTags: tags, _selectedIds: clients })],
    ['Clients'],
    ['clientsAllCount'],
  ),
}
