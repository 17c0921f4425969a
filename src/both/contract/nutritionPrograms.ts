import { z } from 'zod'
import { hasTooManyTasks, LONGEST_PROGRAM, MOST_TASKS_A_DAY, MOST_WEEKS } from '../sizes'
import {
  addedLater,
  copiedFrom,
  done,
  id,
  idOf,
  list,
  method,
  moment,
  publication,
  text,
  TOO_MUCH,
  upTo,
  type Shape,
} from './define'
import { itemFields, listOf, saved } from './library'
import { nutritionPlanShape, totals } from './nutritionPlans'

/** A copy of a library plan, made when the plan was added to a day. The server stores the copy with its meals. */
const plannedPlan = z.object({
  _id: copiedFrom('NutritionPlans'),
  /** Identifies the version of the plan. */
  updatedAt: moment.optional(),
  valuesPlan: totals.optional(),
})
const task = z.object({
  id: text(100),
  type: z.literal('nutriPlan'),
  /** The name of the plan when the plan was added to the day. */
  title: text(500),
  nutriPlan: plannedPlan,
})
export type PlanTask = Shape<typeof task>

const week = z.object({
  weekNumber: z.number(),
  weekDays: z
    .array(z.object({ dayNumber: z.number(), dayTasks: list(task, MOST_TASKS_A_DAY) }))
    .min(1)
    .max(7),
})
const content = {
  name: text(200),
  description: text(),
  program: z.object({ weeks: list(week, MOST_WEEKS) }),
}
const programContent = upTo(
  LONGEST_PROGRAM,
  z.object(content).refine(({ program }) => !hasTooManyTasks(program.weeks), TOO_MUCH),
)

/** Nutrition plans for the days of several weeks. */
export const nutritionProgramShape = z.looseObject({
  _id: idOf('ProgramsNutrition'),
  ...content,
  /** Missing in lists of programs. */
  program: content.program.optional(),
  weeksCounter: z.number(),
  /**
   * The copies of the plans, by the key that `versionOf` in `plannedPlans.ts` returns. Only sent to screens that show a
   * plan.
   */
  plans: z.record(z.string(), nutritionPlanShape).optional(),
  ...itemFields,
})
export type NutritionProgram = Shape<typeof nutritionProgramShape>

export const methods = {
  addProgramNutriPrivate: method('team', [programContent], saved),
  /** The last argument is the program as it was when the user began to edit it. */
  updateProgramNutri: method(
    'team',
    [programContent, idOf('ProgramsNutrition'), addedLater(programContent)],
    saved,
  ),
  removeProgramNutri: method('team', [idOf('ProgramsNutrition')], done),
  /** Returns the id of the copy. */
  duplicateProgramNutri: method('team', [idOf('ProgramsNutrition')], id),
}

export const publications = {
  allProgramsNutrition: listOf('ProgramsNutrition'),
  programNutritionById: publication('team', [idOf('ProgramsNutrition')], ['ProgramsNutrition']),
  /** One plan of a program with its meals. The second argument is the plan's key in `plans`. */
  planOfProgramNutrition: publication('team', [idOf('ProgramsNutrition'), text(100)], ['ProgramsNutrition']),
}
