import type { Exercise } from '@/both/contract/exercises'
import { settings } from '../../settings'
import { byName } from '../../store/byName'
import { db } from '../../store/store'
import { inLibrary, taggedWith } from '../library'
import { tagsOf } from './tags'

interface Search {
  search: string
  /** Also what the platform offers to all. */
  shared: boolean
  tags: readonly string[]
  andOr: 'and' | 'or'
  language?: string
}

const nameIn = ({ name }: Exercise, language = '') =>
  typeof name === 'string' ? name : name[language] || name.default || ''

const inDefault = byName<Exercise>(exercise => nameIn(exercise))
const inLanguage = new Map(
  settings.languages.map(([language]) => [
    language,
    byName<Exercise>(exercise => nameIn(exercise, language)),
  ]),
)

/** By their names. */
export function findExercises(
  team: string,
  { search, shared, tags, andOr, language }: Search,
  limit?: number,
) {
  const isTagged = taggedWith(tags, andOr)
  const matches = tags.length ? (exercise: Exercise) => isTagged(tagsOf(exercise)) : undefined
  const searchNames = inLanguage.get(language ?? '') ?? inDefault
  return searchNames(db.Exercises.find(inLibrary(team, shared)), { search, matches, limit })
}
