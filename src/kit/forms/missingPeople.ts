import { hasUnavailableItems, withoutUnavailableItems } from '@/core/connection/errors'

interface Picked {
  people: { _id: string }[]
}
const isPicked = (value: unknown): value is Picked =>
  Array.isArray((value as Partial<Picked> | undefined)?.people)

/** Returns the selection without the people who, according to the server's error, can no longer be selected. */
export const withoutMissingPeople = <Choice extends Picked>(picked: Choice, refusal: unknown): Choice => ({
  ...picked,
  people: withoutUnavailableItems(picked.people, refusal),
})

/** Removes the people who can no longer be selected from all fields of a form. Changes `values`. */
export const removeMissingPeople = (values: object, refusal: unknown) => {
  if (!hasUnavailableItems(refusal)) return
  for (const [field, value] of Object.entries(values))
    if (isPicked(value)) Object.assign(values, { [field]: withoutMissingPeople(value, refusal) })
}
