/**
 * Pages of older versions stay open after an update, and send some arguments in an older form. When the contract
 * refuses the arguments, `readArguments` converts the values that were refused, and checks them again.
 */
import type { z } from 'zod'
import { day } from '@/both/contract/define'
import { isRecord } from '@/both/frozen'
import { storedNumber } from '@/both/storedNumber'
import { atLocal, zoneOf } from '../time/timeZones'

type Issue = z.core.$ZodIssue
type Holder = Record<PropertyKey, unknown>

const BOOLEANS = new Map<unknown, boolean>([
  ['true', true],
  ['yes', true],
  ['false', false],
  ['no', false],
])
/**
 * Whether a number that was sent as text has one clear meaning. False for "1.500": some people mean 1500, others 1.5.
 */
const isClearNumber = (text: string) =>
  /^-?\d+([.,]\d+)?$/.test(text) && !/^-?[1-9]\d{0,2}[.,]\d{3}$/.test(text)

/** By the expected type: converts a value of another type. Returns null or undefined if its meaning is not clear. */
const conversions: { readonly [expected: string]: (value: unknown, userId?: string) => unknown } = {
  string: value =>
    isRecord(value) ? (value._id ?? value.id) : typeof value === 'number' ? `${value}` : null,
  number: value => (typeof value === 'string' && isClearNumber(value) ? storedNumber(value) : null),
  boolean: value => BOOLEANS.get(value),
  date: (value, userId) =>
    day.safeParse(value).success ? atLocal(value as string, 0, zoneOf(userId)) : null,
}

function convertValue(value: unknown, issue: Issue, userId?: string) {
  if (value === null || value === '' || Number.isNaN(value)) return undefined
  // Some arguments use null for a missing value.
  if (value === undefined) return null
  if (issue.code === 'invalid_value') return issue.values.find(known => String(known) === value) ?? value
  return issue.code === 'invalid_type' ? (conversions[issue.expected]?.(value, userId) ?? value) : value
}

/**
 * If a value may have one of several types, returns the issues of each type. Types that accept the value except for
 * some of its fields are preferred.
 */
const issuesOfTypes = (issue: Issue): Issue[] => {
  if (issue.code !== 'invalid_union') return []
  const nearly = issue.errors.filter(inner => inner.every(({ path }) => path.length))
  return (nearly.length ? nearly : issue.errors).flat()
}
const withInnerIssues = (issue: Issue, within: readonly PropertyKey[] = []): Issue[] => {
  const path = [...within, ...issue.path]
  return [{ ...issue, path }, ...issuesOfTypes(issue).flatMap(each => withInnerIssues(each, path))]
}

/**
 * The most issues that are converted. Older pages never cause so many, and to check thousands of values again would
 * block the server.
 */
const MOST_ISSUES = 500
const countIssues = (issues: readonly Issue[]): number =>
  issues.reduce(
    (sum, issue) => sum + (issue.code === 'invalid_union' ? countIssues(issue.errors.flat()) : 1),
    0,
  )

/** Replaces refused values in `args` by converted ones. Returns true if at least one has changed. */
function convertRefused(args: unknown[], issues: readonly Issue[], userId?: string) {
  const changes = issues
    .flatMap(issue => withInnerIssues(issue))
    .flatMap(issue => {
      const key = issue.path.at(-1)
      const holder = issue.path.slice(0, -1).reduce<unknown>((part, each) => (part as Holder)?.[each], args)
      if (key === undefined || typeof holder !== 'object' || !holder) return []
      const sent = (holder as Holder)[key]
      const value = convertValue(sent, issue, userId)
      return value === sent ? [] : [{ holder: holder as Holder, key, value }]
    })
  for (const { holder, key, value } of changes) holder[key] = value
  return changes.length > 0
}

/**
 * Checks the arguments of a call. If they are refused, converts what older pages send differently: null or an empty
 * text for a missing value, a whole document instead of its id, and numbers, yes/no choices and days as text.
 */
export function readArguments(declared: z.ZodType<unknown[]>, sent: readonly unknown[], userId?: string) {
  const first = declared.safeParse(sent)
  if (first.success || countIssues(first.error.issues) > MOST_ISSUES) return first
  const { items } = (declared as unknown as z.ZodTuple).def
  // Leaves out surplus arguments, which older pages still send after a newer version has removed them.
  const args = items.map((_, at) => sent[at])
  const read = () => declared.safeParse(args)
  let result = read()
  // Twice: the first round turns an empty value into undefined. If that is refused, the second one turns it into null.
  for (
    let times = 0;
    times < 2 && !result.success && convertRefused(args, result.error.issues, userId);
    times++
  )
    result = read()
  return result
}
