import { db } from '../store/store'
import { clientId, daysFromNow, plannedIn, PROFESSIONAL } from './core'

const PLANS = [
  { _id: 'sampleClientPlan1', name: 'Día de entrenamiento' },
  { _id: 'sampleClientPlan2', name: 'Día de descanso, con más verdura y menos pan', userVisibility: false },
]

/** Three weeks of meals on Mondays and Wednesdays, and a single day with two plans. */
export function writePlannedMeals() {
  db.Clients.change(clientId(0), client => (client.nutrition = { ...client.nutrition, plan: PLANS }))
  const plan = (at: number, days: number, more: object = {}) =>
    db.CalEventsNutrition.insert({
      _id: `samplePlannedMeals${days}_${at}`,
      clientId: clientId(0),
      professionalId: PROFESSIONAL,
      type: 'nutritionPlan',
      title: PLANS[at]!.name,
      nutritionPlanId: PLANS[at]!._id,
      ...plannedIn(days),
      completed: false,
      removed: false,
      createdAt: daysFromNow(-8),
      ...more,
    })
  const monday = -((daysFromNow(0).getDay() + 6) % 7)
  const last = plannedIn(monday + 16)
    .day.split('-')
    .reverse()
    .join('/')
  for (const days of [0, 2, 7, 9, 14, 16]) {
    plan(0, monday + days, { repeatNutrition: 'sampleMealSeries', daysRepeat: `L,X hasta ${last}` })
  }
  plan(1, monday + 9)
}
