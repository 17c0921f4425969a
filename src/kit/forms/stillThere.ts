import { isForFewer, stillPicked } from '@/core/connection/errors'

interface Picked {
  people: { _id: string }[]
}
const isPicked = (value: unknown): value is Picked =>
  Array.isArray((value as Partial<Picked> | undefined)?.people)

/** Who is gone, as a refusal says, is no longer picked. */
export const stillThere = <Choice extends Picked>(picked: Choice, refusal: unknown): Choice => ({
  ...picked,
  people: stillPicked(picked.people, refusal),
})

/** The same for all fields of a form. */
export const letGo = (values: object, refusal: unknown) => {
  if (!isForFewer(refusal)) return
  for (const [field, value] of Object.entries(values))
    if (isPicked(value)) Object.assign(values, { [field]: stillThere(value, refusal) })
}
