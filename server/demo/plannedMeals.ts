import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import { givePlan } from '../areas/nutrition'
import { db } from '../store/store'
import { clientId, daysFromNow, plannedIn, PROFESSIONAL } from './core'

const PLANS = [
  { _id: 'sampleNutrition', name: 'Día de entrenamiento' },
  { _id: 'sampleNutritionRest', name: 'Día de descanso, con más verdura y menos pan' },
  { _id: 'sampleNutritionShared', name: 'Los demás días' },
]
const WEEKS = [0, 7, 14]

/**
 * Writes three weeks of meals: one plan for Mondays and Wednesdays, another for the other days, and one day with a
 * second plan.
 */
export function writePlannedMeals() {
  for (const { _id, name } of PLANS)
    givePlan(clientId(0), { ...db.NutritionPlans.findOne(_id)!, name }, { isAdapted: true })
  db.Clients.change(clientId(0), ({ nutrition }) => (nutrition!.plan![1]!.userVisibility = false))
  const plan = (at: number, days: number, more: Partial<CalEventNutrition> = {}) =>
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
  const addSeries = (
    at: number,
    repeatNutrition: string,
    letters: string,
    weekDays: number[],
    from = monday,
  ) => {
    const days = WEEKS.flatMap(week => weekDays.map(day => monday + week + day))
    const last = plannedIn(days.at(-1)!).day.split('-').reverse().join('/')
    const repeated = { repeatNutrition, daysRepeat: `${letters} hasta ${last}` }
    for (const day of days.filter(day => day >= from)) plan(at, day, repeated)
  }
  addSeries(0, 'sampleMealSeries', 'L,X', [0, 2])
  addSeries(2, 'sampleOtherDays', 'M,J,V,S,D', [1, 3, 4, 5, 6], 0)
  plan(1, monday + 9)
}
