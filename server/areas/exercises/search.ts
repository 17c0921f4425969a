import type { Exercise } from '@/both/contract/exercises'
import type { Caller } from '../../connection/caller'
import { db } from '../../store/store'
import { byLocalName, inLists, taggedWith } from '../library'
import { tagsOf } from './tags'

interface Search {
  search: string
  /** Also what the platform offers to all. */
  shared: boolean
  tags: readonly string[]
  andOr: 'and' | 'or'
  language?: string
}

const exercisesByName = byLocalName<Exercise>()

/** By their names. */
export function findExercises(
  caller: Caller,
  { search, shared, tags, andOr, language }: Search,
  limit?: number,
) {
  const isTagged = taggedWith(tags, andOr)
  const matches = tags.length ? (exercise: Exercise) => isTagged(tagsOf(exercise)) : undefined
  return exercisesByName(language)(db.Exercises.find(inLists(caller, shared)), { search, matches, limit })
}
