import type { NutritionPlan } from '@/both/contract/nutritionPlans'
import type { PlanTask } from '@/both/contract/nutritionPrograms'
import { tasksByDay } from '@/both/programWeeks'
import { isSame } from '@/both/sameness'
import { embedPlans } from '../areas/nutrition/programPlans'
import { db } from '../store/store'

/**
 * Moves copies of nutrition plans from the tasks of a program to its field `plans`. Otherwise, the next save would
 * replace these copies by the current library plans.
 */
export function movePlansOfTasks() {
  for (const program of db.ProgramsNutrition.find({ plans: null })) {
    const tasks = tasksByDay(program.program?.weeks ?? []).flat()
    if (!tasks.length || !tasks.every(({ nutriPlan }) => 'meals' in nutriPlan)) continue
    const copies: PlanTask['nutriPlan'][] = []
    /**
     * Adds the missing `updatedAt` to a copy of a plan. Copies with different content get different values, because
     * copies with the same value would be treated as the same version.
     */
    const withVersion = (plan: PlanTask['nutriPlan']) => {
      const known = copies.findIndex(each => isSame(each, plan))
      const version = known < 0 ? copies.push(plan) : known + 1
      return { ...plan, updatedAt: new Date(version) } as NutritionPlan
    }
    const held = embedPlans(program, undefined, withVersion)
    db.ProgramsNutrition.change(program._id, draft => Object.assign(draft, held))
  }
}
