import { db } from '../store/store'

const NAMED = 'daysNamed'

/** Whether all that is planned for a day carries its date: older folders have moments alone. */
export const areDaysNamed = () => !!db.Secrets.findOne(NAMED)
export const noteDaysNamed = () => void db.Secrets.insert({ _id: NAMED, value: 'true' })
