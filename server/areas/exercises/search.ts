import type { Exercise } from '@/both/contract/exercises'
import { plainText } from '@/both/plainText'
import { db } from '../../store/store'
import { inLibrary } from '../library/approval'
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

const collator = new Intl.Collator('es')

/** By their names. Each word that is searched for has to stand in the name, in any order. */
export function findExercises(team: string, { search, shared, tags, andOr, language }: Search) {
  const words = plainText(search).split(/\s+/).filter(Boolean)
  const wanted = tags.map(tag => tag.toLowerCase())
  const hasTags = (exercise: Exercise) => {
    const own = tagsOf(exercise)
    return andOr === 'and' ? wanted.every(tag => own.includes(tag)) : wanted.some(tag => own.includes(tag))
  }
  const isNamed = (exercise: Exercise) => {
    const name = plainText(nameIn(exercise, language))
    return words.every(word => name.includes(word))
  }
  return db.Exercises.find(inLibrary(team, shared))
    .filter(exercise => (!wanted.length || hasTags(exercise)) && isNamed(exercise))
    .sort((one, other) => collator.compare(nameIn(one, language), nameIn(other, language)))
}
