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

/** Adds an id, made from the position, to each option without an id. Old plans and drafts contain such options. */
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

const isMeal = (part: unknown): part is Meal =>
  isRecord(part) && Array.isArray(part.option) && part.option.every(isRecord)
export const areMeals = (versions: readonly unknown[]): versions is Versions<Meal> => versions.every(isMeal)

/**
 * Whether the options can be identified. Options without ids are identified by their positions, which is only possible
 * if the user has not added or removed options.
 */
const canIdentifyOptions = ([, { option: before }, { option: after }]: Versions<Meal>) =>
  before.length === after.length || after.every(({ id }) => id)

/** Replaces the position of the selected option by its id, so that versions of the meal can be compared. */
const withSelectedId = ({ option, selectedOption, ...meal }: Meal) => {
  const options = withOptionIds(option)
  return { ...meal, option: options, selectedOption: options[selectedOption ?? -1]?.id }
}

/**
 * Merges two edits of a meal. Corrects the position of the selected option if a user has changed the order of the
 * options.
 */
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
