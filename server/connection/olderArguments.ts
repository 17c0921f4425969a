/**
 * After an update, pages of an older version of the application stay open, and send some arguments in an older format.
 * When the contract refuses the arguments, `readArguments` converts the values that were refused, and checks them
 * again.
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

/**
 * Functions that convert a value to the expected type. They return null or undefined if the meaning of the value is not
 * clear.
 */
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
  // Some schemas expect null for a missing value.
  if (value === undefined) return null
  if (issue.code === 'invalid_value') return issue.values.find(known => String(known) === value) ?? value
  return issue.code === 'invalid_type' ? (conversions[issue.expected]?.(value, userId) ?? value) : value
}

/**
 * Returns the issues of a value that may have one of several types. If only some fields of the value do not fit a type,
 * the value was probably meant to have this type. In this case, the issues of the other types are left out.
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
 * If there are more issues than this, no values are converted. Pages never cause so many, and checking thousands of
 * values again would block the server.
 */
const MOST_ISSUES = 500
const countIssues = (issues: readonly Issue[]): number =>
  issues.reduce(
    (sum, issue) => sum + (issue.code === 'invalid_union' ? countIssues(issue.errors.flat()) : 1),
    0,
  )

/** Converts the refused values in `args`. Returns true if at least one value has changed. */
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
 * Checks the arguments of a call. If the contract refuses them, converts the values that pages of an older version of
 * the application send in another format: null or an empty text for a missing value, a whole document instead of its
 * id, and numbers, yes/no choices and days as text.
 */
export function readArguments(declared: z.ZodType<unknown[]>, sent: readonly unknown[], userId?: string) {
  const first = declared.safeParse(sent)
  if (first.success || countIssues(first.error.issues) > MOST_ISSUES) return first
  const { items } = (declared as unknown as z.ZodTuple).def
  // Leaves out arguments that the contract no longer has. Pages of an older version of the application still send them.
  const args = items.map((_, at) => sent[at])
  const read = () => declared.safeParse(args)
  let result = read()
  // Needs two rounds: the first converts an empty value to undefined. If undefined is refused, the second converts it
  // to null.
  for (
    let times = 0;
    times < 2 && !result.success && convertRefused(args, result.error.issues, userId);
    times++
  )
    result = read()
  return result
}
