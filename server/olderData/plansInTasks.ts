import type { NutritionPlan } from '@/both/contract/nutritionPlans'
import type { PlanTask } from '@/both/contract/nutritionPrograms'
import { tasksByDay } from '@/both/programWeeks'
import { isSame } from '@/both/sameness'
import { holdPlans } from '../areas/nutrition/programPlans'
import { db } from '../store/store'

/** Tasks that held their whole plans showed the library's of today, and the next save replaced the copies. */
export function movePlansOfTasks() {
  for (const program of db.ProgramsNutrition.find({ plans: null })) {
    const tasks = tasksByDay(program.program?.weeks ?? []).flat()
    if (!tasks.length || !tasks.every(({ nutriPlan }) => 'meals' in nutriPlan)) continue
    const copies: PlanTask['nutriPlan'][] = []
    /** These plans did not tell when they were changed: copies that differ would be taken for one. */
    const withVersion = (plan: PlanTask['nutriPlan']) => {
      const known = copies.findIndex(each => isSame(each, plan))
      const version = known < 0 ? copies.push(plan) : known + 1
      return { ...plan, updatedAt: new Date(version) } as NutritionPlan
    }
    const held = holdPlans(program, undefined, withVersion)
    db.ProgramsNutrition.change(program._id, draft => Object.assign(draft, held))
  }
}
