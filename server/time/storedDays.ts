import { db } from '../store/store'

const NAMED = 'daysNamed'

/**
 * Whether all items that are planned for a day have the field `day`. Items of older versions of the application only
 * have a `date`, and the server adds the field in the background (`olderData/missingDays.ts`).
 */
export const areDaysStored = () => !!db.Secrets.findOne(NAMED)
export const noteDaysStored = () => void db.Secrets.insert({ _id: NAMED, value: 'true' })
