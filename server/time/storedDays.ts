import { db } from '../store/store'

const NAMED = 'daysNamed'

/**
 * Whether everything that is planned for a day has a `day`. Older data only had a `date`, and the server adds the days
 * in the background (`olderData/missingDays.ts`).
 */
export const areDaysStored = () => !!db.Secrets.findOne(NAMED)
export const noteDaysStored = () => void db.Secrets.insert({ _id: NAMED, value: 'true' })
