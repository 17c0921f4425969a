import { goneFrom } from '@/core/connection/errors'

interface Picked {
  people: { _id: string }[]
}
const isPicked = (value: unknown): value is Picked =>
  Array.isArray((value as Partial<Picked> | undefined)?.people)

/** Whom a refusal names as gone is no longer picked: the next try is for the others. */
export const stillThere = <Choice extends Picked>(picked: Choice, refusal: unknown): Choice => {
  const gone = new Set(goneFrom(refusal))
  return { ...picked, people: picked.people.filter(({ _id }) => !gone.has(_id)) }
}

/** The same for all fields of a form. */
export const letGo = (values: object, refusal: unknown) => {
  if (!goneFrom(refusal).length) return
  for (const [field, value] of Object.entries(values))
    if (isPicked(value)) Object.assign(values, { [field]: stillThere(value, refusal) })
}
