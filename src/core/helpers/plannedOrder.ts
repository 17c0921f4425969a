import { groupBy } from '@/both/groupBy'
import { plannedAt } from './days'

interface PlannedItem {
  readonly _id: string
  readonly day?: string
  readonly date: Date
  readonly createdAt?: Date
  /** Only for items of a program: identifies the program on the client's calendar. */
  readonly idClientProgram?: string
}

/**
 * Sorts the items of a calendar by time. Tasks for the same day are in the order in which they were planned. The tasks
 * of a program stay together, in the order of the program, even if the trainer has changed some of them later.
 */
export const inPlannedOrder = <Item extends PlannedItem>(items: readonly Item[]) =>
  groupBy(
    items.toSorted((one, other) => +(one.createdAt ?? 0) - +(other.createdAt ?? 0)),
    ({ _id, idClientProgram }) => idClientProgram ?? _id,
  )
    .flatMap(planned => planned.sort((one, other) => +one.date - +other.date))
    .sort((one, other) => +plannedAt(one) - +plannedAt(other))
