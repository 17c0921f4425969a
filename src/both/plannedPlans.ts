import type { PlanTask } from './contract/nutritionPrograms'

/** By which a program finds its copy of a plan again. */
export const versionOf = ({ _id, updatedAt }: PlanTask['nutriPlan']) => `${_id} ${updatedAt?.getTime() ?? 0}`
