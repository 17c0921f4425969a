/**
 * Merges the edits of two users. When the server refuses an edit because another user has changed the same document,
 * `saveMerged` merges the changes of both users (see `mergeEdit`), asks the user about each conflict, and saves the
 * result. Most of this file describes a conflict in the words of the form: its labels, options and titles. Used by
 * `useForm`.
 */
import { isSame, mergeEdit, partsAlong, type Conflict } from '@/both/edits'
import { copy, isRecord } from '@/both/frozen'
import { formatShortDay } from '@/core/helpers/dateTime'
import { Refused } from '@/core/connection/errors'
import { isDay } from '@/core/helpers/days'
import { formatNumber } from '@/core/helpers/numbers'
import { findText, t } from '@/i18n'
import type { Option } from '../inputs/options'
import { confirm } from '../messages/questions'
import type { ShownField } from './shownFields'

const nameOf = (field: string) => findText(`fields.${field.toUpperCase()}`)

/**
 * Returns a value as the form shows it. The text for a stored code, such as "female", has the key
 * `fields.gender.FEMALE`.
 */
const textOfValue = (field: string, value: unknown, options: readonly Option<unknown>[]): string => {
  if (Array.isArray(value)) return value.map(member => textOfValue(field, member, options)).join(', ')
  if (value instanceof Date) return formatShortDay(value)
  const text = String(value ?? '')
  const word = options.find(option => option.value === value)?.label
  if (word) return word
  if (typeof value === 'number' || /^-?\d+\.\d+$/.test(text)) return formatNumber(text)
  return findText(`fields.${field}.${text.toUpperCase()}`) ?? (isDay(text) ? formatShortDay(text) : text)
}

const titleOf = (part: unknown) =>
  isRecord(part) ? (part.title ?? part.mealName ?? part.name_provisional) : undefined
const foodIn = (part: unknown) => (isRecord(part) && part.valuesQuantity ? part.name : undefined)
/** Returns the title of the part at a path. Looks in all versions, because the part may be missing in some of them. */
const titleAt = (versions: readonly unknown[], path: readonly string[]) =>
  versions.map(version => titleOf(partsAlong(version, path).at(-1))).find(Boolean)
/** Returns the titles of the parts that contain the field, such as "Legs, Squats" for an exercise in a workout. */
const titleAround = (versions: readonly unknown[], path: readonly string[]) =>
  [...new Set(path.map((_, at) => titleAt(versions, path.slice(0, at + 1))))].filter(Boolean).join(', ')
/** Returns the name of a part of a document, such as "Meals: Breakfast", or undefined if the part has no name. */
export const nameOfPart = (whole: unknown, path: readonly string[]) => {
  const name = path.map(nameOf).findLast(Boolean)
  return name && [name, titleAround([whole], path)].filter(Boolean).join(': ')
}

const isText = (value: unknown) => typeof value !== 'object' || value instanceof Date
/** Finds the form fields with this value. Returns their options and, if they all have the same label, that label. */
const labelOf = (value: unknown, fields: readonly ShownField[]) => {
  const matching = fields.filter(field => isSame(field.value, value))
  const [label, ...others] = new Set(matching.map(field => field.label))
  return {
    label: others.length ? undefined : label,
    options: matching.flatMap(({ options = [] }) => options),
  }
}

const MAX_LENGTH = 160
/** Shortens long texts to the part around their first difference, so that the buttons below stay on the screen. */
const excerpts = (texts: readonly [string, string]) => {
  const [one, other] = texts
  if (Math.max(one.length, other.length) <= MAX_LENGTH) return texts
  let same = 0
  while (same < one.length && one[same] === other[same]) same++
  const from = Math.max(0, same - MAX_LENGTH / 4)
  return texts.map(text => {
    const end = text.length > from + MAX_LENGTH ? '…' : ''
    return `${from ? '…' : ''}${text.slice(from, from + MAX_LENGTH)}${end}`
  })
}

/** Describes where an exercise is: in a superset, which is named by its title, or on its own, with a number of sets. */
const textOfPlace = (place: unknown, versions: readonly unknown[], { path }: Conflict) => {
  const { superset, sets } = place as { superset?: string; sets?: unknown }
  const [field, value] = superset
    ? ['superset', titleAt(versions, [...path.slice(0, -2), superset])]
    : ['sets', sets]
  return `${nameOf(field as string)}: ${String(value)}`
}

/** The text for a part that one user has deleted and the other has changed. */
const textOfDeletion = ({ theirs, mine }: Conflict) => {
  if (theirs === undefined) return t('kit.form.THEIRSISGONE')
  return mine === undefined ? t('kit.form.MINEWASREMOVED') : undefined
}

type Versions = readonly [edited: unknown, stored: unknown, start: unknown]

/**
 * Describes a conflict to the user: names the field or the part of the document, and shows both values if they are
 * texts.
 */
const textOf = (conflict: Conflict, versions: Versions, fields: readonly ShownField[]) => {
  const { path, theirs, mine } = conflict
  const [edited, stored, start] = versions
  const field = path.at(-1)!
  const { label, options } = labelOf(mine, fields)
  const name = nameOf(field) ?? label
  const whole = path.map(nameOf).findLast(Boolean)
  const title = titleAround(versions, path)
  const isPlace = field === 'stands'
  if ((isPlace || [theirs, mine].flat().every(isText)) && (name || !whole)) {
    const texts = isPlace
      ? ([
          textOfPlace(theirs, [stored, start, edited], conflict),
          textOfPlace(mine, versions, conflict),
        ] as const)
      : ([textOfValue(field, theirs, options), textOfValue(field, mine, options)] as const)
    const [changed, typed] = excerpts(texts)
    return [
      [name, title].filter(Boolean).join(': '),
      t('kit.form.THEIRS', { value: changed || '–' }),
      t('kit.form.MINE', { value: typed || '–' }),
    ]
      .filter(Boolean)
      .join('\n')
  }
  const part = theirs ?? mine
  const kind = isRecord(part) ? nameOf(String(part.type)) : undefined
  const titles = [title || (titleOf(theirs) ?? titleOf(mine)), foodIn(theirs) ?? foodIn(mine)]
  const about = [name ?? kind ?? whole, ...new Set(titles)].filter(Boolean).join(': ')
  return [about, textOfDeletion(conflict)].filter(Boolean).join('\n')
}

const askAboutConflict = (conflict: Conflict, versions: Versions, fields: readonly ShownField[]) =>
  confirm({
    title: t('kit.form.CHANGEDMEANWHILE'),
    text: textOf(conflict, versions, fields),
    confirmLabel: t('kit.form.KEEPMINE'),
    otherLabel: t('kit.form.KEEPTHEIRS'),
    harmless: true,
  })

/**
 * Merges the user's changes into the stored values, and asks about each conflict. Returns undefined if the user closes
 * a question.
 */
const mergeChanges = async <Values extends object>(
  stored: Values,
  start: Values,
  edited: Values,
  fields: readonly ShownField[],
) => {
  const answers: unknown[] = []
  for (;;) {
    const nextAnswers = answers.values()
    const open: Conflict[] = []
    const merged = mergeEdit(stored, start, edited, conflict => {
      const answer = nextAnswers.next()
      if (answer.done) open.push(conflict)
      return answer.done ? conflict.theirs : answer.value
    })
    // An answer can cause another conflict, so everything is merged again after each answer.
    const [conflict] = open
    if (!conflict) return merged
    const answer = await askAboutConflict(conflict, [edited, stored, start], fields)
    if (answer === 'dismissed') return undefined
    answers.push(answer === 'confirmed' ? conflict.mine : conflict.theirs)
  }
}

interface OpenEdit<Values> {
  /** The stored values as they were when the user began to edit. */
  start: () => Values
  values: () => Values
  /** The fields on the screen. Questions about conflicts use their labels. */
  fields?: () => readonly ShownField[]
  /** Returns the values that are stored now, or undefined if the user has left the form. */
  stored: () => Values | undefined
  /** Receives the stored and the merged values before the edit is saved again. */
  onMerged: (stored: Values, merged: Values) => void
}

const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/** Waits up to 5 seconds for the changed document, which may arrive after the server's error. */
const waitForStored = async <Values>({ start, stored }: OpenEdit<Values>) => {
  for (let tries = 0; tries < 50; tries++) {
    const current = stored()
    if (!current || !isSame(current, start())) return current
    await pause(100)
  }
  return undefined
}

/** Saves an edit. If another user has changed the same document, merges the changes of both users and saves again. */
export const saveMerged = async <Values extends object, Result>(
  edit: OpenEdit<Values>,
  save: () => Promise<Result>,
  triesLeft = 5,
): Promise<Result> => {
  try {
    return await save()
  } catch (refusal) {
    const isOutdated = refusal instanceof Refused && refusal.code === 'changedMeanwhile'
    const stored = isOutdated && triesLeft ? await waitForStored(edit) : undefined
    const merged =
      stored && (await mergeChanges(stored, copy(edit.start()), copy(edit.values()), edit.fields?.() ?? []))
    if (!merged) throw refusal
    edit.onMerged(stored, merged)
    return saveMerged(edit, save, triesLeft - 1)
  }
}
