import type { ProgramWeek } from './programWeeks'

interface Member {
  supersetRest?: unknown
}
type Item = Partial<Record<'type' | 'notes' | 'rest', unknown>> & { supersetExercises?: (Member | null)[] }
interface Holder {
  exercises?: (Item | null)[]
  workout?: Holder
  images?: unknown
  resultGeneral?: unknown
  program?: { weeks?: ProgramWeek<Holder>[] }
}

const isPresent = <T>(value: T | null | undefined): value is T => !!value
const asText = (value: unknown) => String(value ?? '')

const readItem = (item: Item) => {
  const { type, notes, rest, supersetExercises } = item
  if (type === 'simple') Object.assign(item, { notes: notes ?? '', rest: asText(rest) })
  if (type === 'rest') item.rest = asText(rest)
  if (!Array.isArray(supersetExercises)) return
  item.supersetExercises = supersetExercises.filter(isPresent)
  for (const member of item.supersetExercises as Member[]) member.supersetRest = asText(member.supersetRest)
}

/**
 * Repairs the workouts in a document that was read from the database. Some old workouts have empty entries, no notes,
 * or numbers instead of texts for rest times. Changes the document itself.
 */
export function readWorkouts<Document extends object>(document: Document): Document {
  const { program } = document as Holder
  const weeks = Array.isArray(program?.weeks) ? program.weeks : []
  const tasks = weeks.flatMap(({ weekDays }) => weekDays ?? []).flatMap(({ dayTasks }) => dayTasks ?? [])
  // Older programs contain results that were copied together with a workout.
  for (const { workout } of tasks.filter(isPresent)) {
    delete workout?.images
    delete workout?.resultGeneral
  }
  for (const workout of [
    document as Holder,
    ...[document as Holder, ...tasks].map(holder => holder?.workout),
  ]) {
    if (!Array.isArray(workout?.exercises)) continue
    workout.exercises = workout.exercises.filter(isPresent)
    workout.exercises.forEach(item => readItem(item!))
  }
  return document
}
