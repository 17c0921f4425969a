import { db } from '../store/store'

const NAMED = 'daysNamed'

/**
 * Whether everything that is planned for a day has a `day`. Older data only has a `date`, until the server adds days.
 */
export const areDaysStored = () => !!db.Secrets.findOne(NAMED)
export const noteDaysNamed = () => void db.Secrets.insert({ _id: NAMED, value: 'true' })
