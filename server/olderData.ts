import { writeCourses } from './demo/academy'
import { writeFoods } from './demo/foods'
import { chargeOldSubscriptions } from './demo/subscriptions'
import { db, transaction } from './store/store'

/** Businesses that took cards before their accounts were kept would find none. */
function openCardAccounts() {
  for (const { createdAt, personalData, paymentsData } of db.Professionals.find()) {
    const _id = paymentsData?.stripe_user_id
    if (!_id || db.CardAccounts.findOne(_id)) continue
    db.CardAccounts.insert({ _id, email: personalData?.email ?? '', createdAt: createdAt ?? new Date() })
  }
}

/** What folders of earlier versions lack, each by the name under which it is noted once it is there. */
const COMPLETIONS = {
  cardAccounts: openCardAccounts,
  chargedSubscriptions: chargeOldSubscriptions,
  courses: () => void (db.AcademyCourses.findOne() ?? writeCourses()),
  foods: () => void (db.Food.findOne({ public: true }) ?? writeFoods()),
}

/** Does it once for each folder, before anybody can ask for anything. */
export function completeOlderData() {
  for (const [name, complete] of Object.entries(COMPLETIONS)) {
    const _id = `complete ${name}`
    if (db.Secrets.findOne(_id)) continue
    transaction(() => {
      complete()
      db.Secrets.insert({ _id, value: 'true' })
    })
  }
}
