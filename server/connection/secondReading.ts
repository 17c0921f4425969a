import type { z } from 'zod'
import { day } from '@/both/contract/define'
import { isRecord } from '@/both/frozen'
import { storedNumber } from '@/both/storedNumber'
import { atLocal, zoneOf } from '../time/timeZones'

type Issue = z.core.$ZodIssue
type Holder = Record<PropertyKey, unknown>

const CHOICES = new Map<unknown, boolean>([
  ['true', true],
  ['yes', true],
  ['false', false],
  ['no', false],
])
/** "1.500" is fifteen hundred to some, and one and a half to others. */
const isClear = (text: string) => /^-?\d+([.,]\d+)?$/.test(text) && !/^-?[1-9]\d{0,2}[.,]\d{3}$/.test(text)

/** By what is expected, what a value of another kind means there; nothing where that is not clear. */
const readings: { readonly [expected: string]: (value: unknown, userId?: string) => unknown } = {
  string: value =>
    isRecord(value) ? (value._id ?? value.id) : typeof value === 'number' ? `${value}` : null,
  number: value => (typeof value === 'string' && isClear(value) ? storedNumber(value) : null),
  boolean: value => CHOICES.get(value),
  date: (value, userId) =>
    day.safeParse(value).success ? atLocal(value as string, 0, zoneOf(userId)) : null,
}

function meant(value: unknown, issue: Issue, userId?: string) {
  if (value === null || value === '' || Number.isNaN(value)) return undefined
  // Some arguments have a word for what is absent.
  if (value === undefined) return null
  if (issue.code === 'invalid_value') return issue.values.find(known => String(known) === value) ?? value
  return issue.code === 'invalid_type' ? (readings[issue.expected]?.(value, userId) ?? value) : value
}

/** Where one of several kinds is expected, what each of them refuses, unless one of them takes all but a part. */
const kindsOf = (issue: Issue): Issue[] => {
  if (issue.code !== 'invalid_union') return []
  const nearly = issue.errors.filter(inner => inner.every(({ path }) => path.length))
  return (nearly.length ? nearly : issue.errors).flat()
}
const placesOf = (issue: Issue, within: readonly PropertyKey[] = []): Issue[] => {
  const path = [...within, ...issue.path]
  return [{ ...issue, path }, ...kindsOf(issue).flatMap(each => placesOf(each, path))]
}

/** More than older pages ever have: to read thousands once more would keep everybody else waiting. */
const MOST_FAULTS = 500
const countFaults = (issues: readonly Issue[]): number =>
  issues.reduce(
    (sum, issue) => sum + (issue.code === 'invalid_union' ? countFaults(issue.errors.flat()) : 1),
    0,
  )

/** Whether anything is read in another way. */
function mend(args: unknown[], issues: readonly Issue[], userId?: string) {
  const changes = issues
    .flatMap(issue => placesOf(issue))
    .flatMap(issue => {
      const key = issue.path.at(-1)
      const holder = issue.path.slice(0, -1).reduce<unknown>((part, each) => (part as Holder)?.[each], args)
      if (key === undefined || typeof holder !== 'object' || !holder) return []
      const sent = (holder as Holder)[key]
      const value = meant(sent, issue, userId)
      return value === sent ? [] : [{ holder: holder as Holder, key, value }]
    })
  for (const { holder, key, value } of changes) holder[key] = value
  return changes.length > 0
}

/**
 * Older pages send null or an empty text for what has no value, a whole document for its id, and numbers, choices and
 * days as they were typed. Reads what the contract refuses once more, otherwise in the places alone that it names.
 */
export function readArguments(declared: z.ZodType<unknown[]>, sent: readonly unknown[], userId?: string) {
  const first = declared.safeParse(sent)
  if (first.success || countFaults(first.error.issues) > MOST_FAULTS) return first
  const { items } = (declared as unknown as z.ZodTuple).def
  // What stands behind the last one was given up since.
  const args = items.map((_, at) => sent[at])
  const read = () => declared.safeParse(args)
  let result = read()
  // The second time, what has turned out to be absent gets the word that some arguments have for it.
  for (let times = 0; times < 2 && !result.success && mend(args, result.error.issues, userId); times++)
    result = read()
  return result
}
