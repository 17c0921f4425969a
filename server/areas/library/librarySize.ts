import { lengthStored, lengthWritten, type Change } from '../../store/store'
import { refuse } from '../../rights/refuse'
import { libraryTables, type Item } from './items'

/**
 * The maximum size of a team's library, in bytes. Ten trainers would reach it if each of them wrote a program of three
 * months every day for two years.
 */
const MAX_SIZE = 400_000_000

/**
 * The size of each team's library, by the team's id. The size may be too high: until the library is measured again, it
 * includes the old versions of changed items.
 */
const sizes = new Map<string, number>()
const measure = (team: string) =>
  [...libraryTables.keys()].reduce((sum, name) => sum + lengthStored(name, 'team', team), 0)

const teamOfChange = ({ collection, after }: Change) => {
  const { team, removed, public: isShared } = (after ?? { removed: true }) as Partial<Item>
  return libraryTables.has(collection) && !removed && !isShared && team ? team : []
}

/** Limits the size of libraries, because the server keeps each requested library in memory. */
export function limitLibrarySize(changes: readonly Change[]) {
  for (const team of new Set(changes.flatMap(teamOfChange))) {
    const written = lengthWritten()
    let size = (sizes.get(team) ?? Infinity) + written
    if (size > MAX_SIZE) size = measure(team) + written
    if (size > MAX_SIZE) refuse('libraryFull')
    sizes.set(team, size)
  }
}
