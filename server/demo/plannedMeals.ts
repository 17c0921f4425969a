import { givePlan } from '../areas/nutrition'
import { db } from '../store/store'
import { clientId, daysFromNow, plannedIn, PROFESSIONAL } from './core'

const PLANS = [
  { _id: 'sampleNutrition', name: 'Día de entrenamiento' },
  { _id: 'sampleNutritionRest', name: 'Día de descanso, con más verdura y menos pan' },
]

/** Three weeks of meals on Mondays and Wednesdays, and a single day with two plans. */
export function writePlannedMeals() {
  for (const { _id, name } of PLANS) givePlan(clientId(0), { ...db.NutritionPlans.findOne(_id)!, name })
  db.Clients.change(clientId(0), ({ nutrition }) => (nutrition!.plan![1]!.userVisibility = false))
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
