/** Merges edits of a meal, which has several options to choose from. Used by `edits.ts`. */
import { isRecord } from './frozen'

interface Option {
  readonly id?: string
}
interface Meal {
  readonly option: readonly Option[]
  readonly selectedOption?: number
}
type Versions<T> = [stored: T, start: T, edited: T]

/**
 * Gives an id to each option without one, made from its position. Older plans and drafts have options without ids, and
 * older pages send them.
 */
export const withOptionIds = <T extends Option>(options: readonly T[]) => {
  const taken = new Set(options.map(({ id }) => id))
  const idAt = (place: number) => {
    let id = `${place}`
    while (taken.has(id)) id += '_'
    taken.add(id)
    return id
  }
  return options.map((option, at) => (option.id ? option : { ...option, id: idAt(at) })) as (T & {
    id: string
  })[]
}

const isMeal = (part: unknown): part is Meal => isRecord(part) && Array.isArray(part.option)
export const areMeals = (versions: readonly unknown[]): versions is Versions<Meal> => versions.every(isMeal)

/**
 * Whether the options can be identified by their ids or positions. Positions identify options without ids only as long
 * as none was added or removed.
 */
const canIdentifyOptions = ([, { option: before }, { option: after }]: Versions<Meal>) =>
  before.length === after.length || after.every(({ id }) => id)

/** Returns the meal with the id of its selected option instead of the position, so that versions can be compared. */
const withSelectedId = ({ option, selectedOption, ...meal }: Meal) => {
  const options = withOptionIds(option)
  return { ...meal, option: options, selectedOption: options[selectedOption ?? -1]?.id }
}

/** Merges two edits of a meal. The selected option is stored by its position, which the other user may have changed. */
export const mergeMeals = (
  versions: Versions<Meal>,
  merge: <T extends object>(versions: Versions<T>) => T,
) => {
  if (!canIdentifyOptions(versions)) return merge(versions)
  const compared = versions.map(withSelectedId) as Versions<ReturnType<typeof withSelectedId>>
  const { selectedOption: selectedId, ...meal } = merge(compared)
  const placeOf = (wanted?: string) => meal.option.findIndex(({ id }) => id === wanted)
  const selectedOption = [selectedId, ...compared.map(each => each.selectedOption)]
    .map(placeOf)
    .find(at => at >= 0)
  return { ...meal, ...(selectedOption !== undefined && { selectedOption }) }
}
