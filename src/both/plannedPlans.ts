import type { PlanTask } from './contract/nutritionPrograms'

/** Identifies the copy of a plan that a program contains: by its id and the time of its last change. */
export const versionOf = ({ _id, updatedAt }: PlanTask['nutriPlan']) => `${_id} ${updatedAt?.getTime() ?? 0}`
