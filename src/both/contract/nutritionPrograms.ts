import { z } from 'zod'
import { hasTooManyTasks, LONGEST_PROGRAM, MOST_TASKS_A_DAY, MOST_WEEKS } from '../sizes'
import {
  added,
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
import { envelope, listOf, saved } from './library'
import { nutritionPlanShape, totals } from './nutritionPlans'

/** A plan of the library as it was when it was put on a day. The server keeps the copy, with its meals. */
const plannedPlan = z.object({
  _id: copiedFrom('NutritionPlans'),
  /** Tells that version from later ones. */
  updatedAt: moment.optional(),
  valuesPlan: totals.optional(),
})
const task = z.object({
  id: text(100),
  type: z.literal('nutriPlan'),
  /** The plan's name at that time. */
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

/** Plans laid out over weeks. */
export const nutritionProgramShape = z.looseObject({
  _id: idOf('ProgramsNutrition'),
  ...content,
  /** Lists leave the days out. */
  program: content.program.optional(),
  weeksCounter: z.number(),
  /** The copies, each once, by the versions that the days name. They travel only where one is shown. */
  plans: z.record(z.string(), nutritionPlanShape).optional(),
  ...envelope,
})
export type NutritionProgram = Shape<typeof nutritionProgramShape>

export const methods = {
  addProgramNutriPrivate: method('team', [programContent], saved),
  /** What is sent as it was at the start stays as others may have made it meanwhile. */
  updateProgramNutri: method(
    'team',
    [programContent, idOf('ProgramsNutrition'), added(programContent)],
    saved,
  ),
  removeProgramNutri: method('team', [idOf('ProgramsNutrition')], done),
  /** Gives the copy's id. */
  duplicateProgramNutri: method('team', [idOf('ProgramsNutrition')], id),
}

export const publications = {
  allProgramsNutrition: listOf('ProgramsNutrition'),
  programNutritionById: publication('team', [idOf('ProgramsNutrition')], ['ProgramsNutrition']),
  /** One plan of a program with its meals, by its version. */
  planOfProgramNutrition: publication('team', [idOf('ProgramsNutrition'), text(100)], ['ProgramsNutrition']),
}
