import type { NutritionPlan } from '@/both/contract/nutritionPlans'
import type { NutritionProgram, PlanTask } from '@/both/contract/nutritionPrograms'
import { versionOf } from '@/both/plannedPlans'

type PlanReference = PlanTask['nutriPlan']

const copyOf = (plan: NutritionPlan): NutritionPlan => {
  const { _id, name, description, meals, valuesPlan, valuesTarget, updatedAt } = plan
  return { _id, name, description, meals, valuesPlan, valuesTarget, updatedAt }
}

/**
 * Returns the content of a program. Each nutrition plan is copied into `plans` once, and the days only refer to this
 * copy. With a copy in every day, the program would be too large to send.
 *
 * `copies` are the copies that the program already contains. They are used again, so that later changes of the plans do
 * not affect the program.
 */
export function embedPlans(
  program: NutritionProgram,
  copies: NutritionProgram['plans'] = {},
  findPlan: (named: PlanReference) => NutritionPlan,
) {
  const plans: Record<string, NutritionPlan> = {}
  const addCopy = (named: PlanReference) => {
    const plan = copies[versionOf(named)] ?? copyOf(findPlan(named))
    return (plans[versionOf(plan)] ??= plan)
  }
  const withPlan = (task: PlanTask): PlanTask => {
    const { _id, name, updatedAt, valuesPlan } = addCopy(task.nutriPlan)
    return { ...task, title: name, nutriPlan: { _id, updatedAt, valuesPlan } }
  }
  const weeks = (program.program?.weeks ?? []).map(week => ({
    ...week,
    weekDays: week.weekDays.map(day => ({ ...day, dayTasks: day.dayTasks.map(withPlan) })),
  }))
  return { program: { weeks }, weeksCounter: weeks.length, plans }
}
