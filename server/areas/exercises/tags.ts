import type { Exercise } from '@/both/contract/exercises'
import { db } from '../../store/store'
import { inTeam } from '../../rights/rights'
import { inLibrary } from '../library'

/** Returns the tags of an exercise in all languages. */
export const tagsOf = (exercise?: Pick<Exercise, 'tags'>) => Object.values(exercise?.tags ?? {}).flat()

type Tagged = Pick<Exercise, 'tags'>
const without = (tags: readonly string[], others: readonly string[]) => [
  ...new Set(tags.filter(tag => !others.includes(tag))),
]

/** Returns the tags in `lost` that no exercise of the team has any more. */
const findUnused = (team: string, lost: readonly string[]) => {
  if (!lost.length) return []
  const own = db.Exercises.find(inLibrary(team))
  return lost.filter(tag => !own.some(exercise => tagsOf(exercise).includes(tag)))
}

/**
 * Updates the tags that all members of the team can choose from, after an exercise was changed: adds new tags, and
 * removes those that no exercise uses any more. `after` must already be stored.
 */
export function updateOfferedTags(team: string, before?: Tagged, after?: Tagged) {
  const [former, current] = [tagsOf(before), tagsOf(after)]
  const gained = without(current, former)
  const gone = findUnused(team, without(former, current))
  if (!gained.length && !gone.length) return
  const common = db.Professionals.findOne(team)?.exerciseTags ?? []
  for (const { _id } of db.Professionals.find(inTeam(team))) {
    db.Professionals.change(_id, member => {
      const offered = member.exerciseTags ?? common
      const known = new Set(offered.map(tag => tag.toLowerCase()))
      const added = gained.filter(tag => !known.has(tag))
      member.exerciseTags = [...offered.filter(tag => !gone.includes(tag.toLowerCase())), ...added]
    })
  }
}
