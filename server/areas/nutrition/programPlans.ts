import type { NutritionPlan } from '@/both/contract/nutritionPlans'
import type { NutritionProgram, PlanTask } from '@/both/contract/nutritionPrograms'
import { versionOf } from '@/both/plannedPlans'

type PlanReference = PlanTask['nutriPlan']

const copyOf = (plan: NutritionPlan): NutritionPlan => {
  const { _id, name, description, meals, valuesPlan, valuesTarget, updatedAt } = plan
  return { _id, name, description, meals, valuesPlan, valuesTarget, updatedAt }
}

/**
 * Returns the content of a program with a copy of each plan in `plans`, and only the plan's id in the days. With a copy
 * in every day, the program would be too large to send.
 *
 * `copies` are those that the program already has. They stay as they were when the plans were chosen.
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
