import { nextNight, repeatWork } from '../../work/dueWork'
import { db } from '../../store/store'
import { inSlices } from '../../work/inSlices'

interface Use {
  userId: string
  userAgent: string
  version: string
  timeZone: string
  offset: number
  date: Date
}

/**
 * Deletes all activity records of a user except the latest one, which contains the user's time zone. Returns the latest
 * record.
 */
function deleteOlderRecords(userId: string) {
  const [latest, ...older] = db.Activity.find({ userId }, { sort: { date: -1 } })
  for (const { _id } of older) db.Activity.remove(_id)
  return latest
}

/** Records that a user has opened the application. */
export function recordActivity(use: Use) {
  const latest = deleteOlderRecords(use.userId)
  if (latest) db.Activity.change(latest._id, draft => Object.assign(draft, use))
  else db.Activity.insert(use)
}

// Older versions of the server stored a new record each time a user opened the application. This work deletes the older
// records, also those of users who never return.
repeatWork('forgetUses', nextNight, () => {
  inSlices(db.Users.find({}, { fields: { _id: 1 } }), ({ _id }) => void deleteOlderRecords(_id)).catch(
    error => console.error('Could not delete older activity records. Trying again tomorrow:', error),
  )
})
