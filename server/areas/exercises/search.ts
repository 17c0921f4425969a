import type { Exercise } from '@/both/contract/exercises'
import type { Caller } from '../../rights/caller'
import { db } from '../../store/store'
import { byLocalName, inLists, taggedWith } from '../library'
import { tagsOf } from './tags'

interface Search {
  search: string
  /** Whether to include exercises that the platform offers to all teams. */
  shared: boolean
  tags: readonly string[]
  andOr: 'and' | 'or'
  language?: string
}

const exercisesByName = byLocalName<Exercise>()

/** Returns exercises sorted by name. */
export function findExercises(
  caller: Caller,
  { search, shared, tags, andOr, language }: Search,
  limit?: number,
) {
  const isTagged = taggedWith(tags, andOr)
  const matches = tags.length ? (exercise: Exercise) => isTagged(tagsOf(exercise)) : undefined
  return exercisesByName(language)(db.Exercises.find(inLists(caller, shared)), { search, matches, limit })
}
