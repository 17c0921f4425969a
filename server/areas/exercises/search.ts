import type { Exercise } from '@/both/contract/exercises'
import { db } from '../../store/store'
import { inLibrary } from '../library/approval'
import { compareNames, namedLike, taggedWith } from '../library/search'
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

/** By their names. */
export function findExercises(team: string, { search, shared, tags, andOr, language }: Search) {
  const [isNamed, isTagged] = [namedLike(search), taggedWith(tags, andOr)]
  return db.Exercises.find(inLibrary(team, shared))
    .filter(exercise => isTagged(tagsOf(exercise)) && isNamed(nameIn(exercise, language)))
    .sort((one, other) => compareNames(nameIn(one, language), nameIn(other, language)))
}
