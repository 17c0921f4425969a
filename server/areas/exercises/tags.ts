import type { Exercise } from '@/both/contract/exercises'
import { db } from '../../store/store'
import { inTeam } from '../../connection/rights'
import { inLibrary } from '../library'

/** In every language. */
export const tagsOf = (exercise?: Pick<Exercise, 'tags'>) => Object.values(exercise?.tags ?? {}).flat()

/** Those that only one of two versions has. */
export function changedTags(before?: Pick<Exercise, 'tags'>, after?: Pick<Exercise, 'tags'>) {
  const [former, current] = [tagsOf(before), tagsOf(after)]
  return [
    ...current.filter(tag => !former.includes(tag)),
    ...former.filter(tag => !current.includes(tag)),
  ]
}

/** Everybody in the team finds exercises by the tags that they have, and is offered none that nobody uses any more. */
export function recountTags(team: string, changed: readonly string[]) {
  if (!changed.length) return
  const own = db.Exercises.find(inLibrary(team))
  const used = new Set(changed.filter(tag => own.some(exercise => tagsOf(exercise).includes(tag))))
  const gone = changed.filter(tag => !used.has(tag))
  const common = db.Professionals.findOne(team)?.exerciseTags ?? []
  for (const { _id } of db.Professionals.find(inTeam(team))) {
    db.Professionals.change(_id, member => {
      const before = member.exerciseTags ?? common
      const known = new Set(before.map(tag => tag.toLowerCase()))
      const added = [...new Set(changed)].filter(tag => used.has(tag) && !known.has(tag))
      member.exerciseTags = [...before.filter(tag => !gone.includes(tag.toLowerCase())), ...added]
    })
  }
}
