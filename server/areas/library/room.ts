import { beforeCommit, lengthStored, lengthWritten, type Change } from '../../store/store'
import { refuse } from '../../connection/refuse'
import { libraryTables, type Item } from './items'

/** In bytes: as much as ten trainers write who make a program of a quarter of a year on each day of two years. */
const ROOM = 400_000_000

/** At most as much as this stands in the libraries; what was written over counts until somebody measures again. */
const taken = new Map<string, number>()
const measure = (team: string) =>
  [...libraryTables.keys()].reduce((sum, name) => sum + lengthStored(name, 'team', team), 0)

const teamOfChange = ({ collection, after }: Change) => {
  const { team, removed, public: isShared } = (after ?? { removed: true }) as Partial<Item>
  return libraryTables.has(collection) && !removed && !isShared && team ? team : []
}

// All that a team keeps in its library can be asked for, and then stays in the memory that everybody shares.
beforeCommit(changes => {
  for (const team of new Set(changes.flatMap(teamOfChange))) {
    const written = lengthWritten()
    let length = (taken.get(team) ?? Infinity) + written
    if (length > ROOM) length = measure(team) + written
    if (length > ROOM) refuse('libraryFull', 'En la biblioteca de tu equipo no cabe nada más.')
    taken.set(team, length)
  }
})
