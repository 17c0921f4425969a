import { isSame, mergeEdit, partsAlong, type Clash } from '@/both/edits'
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

/** As it reads in the form. Stored words, such as "female", have a text below the name of their field. */
const shown = (field: string, value: unknown, options: readonly Option<unknown>[]): string => {
  if (Array.isArray(value)) return value.map(member => shown(field, member, options)).join(', ')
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
/** In one of the versions, it may stand elsewhere. */
const titleAt = (versions: readonly unknown[], path: readonly string[]) =>
  versions.map(version => titleOf(partsAlong(version, path).at(-1))).find(Boolean)
/** What the parts are called that hold the field, such as a workout of a program and its exercise. */
const titleAround = (versions: readonly unknown[], path: readonly string[]) =>
  [...new Set(path.map((_, at) => titleAt(versions, path.slice(0, at + 1))))].filter(Boolean).join(', ')
/** Such as "Comidas: Desayuno". Nothing where the field has no name of its own. */
export const nameOfPart = (whole: unknown, path: readonly string[]) => {
  const name = path.map(nameOf).findLast(Boolean)
  return name && [name, titleAround([whole], path)].filter(Boolean).join(': ')
}

const isText = (value: unknown) => typeof value !== 'object' || value instanceof Date
/** The label of the fields that hold this value, if they have but one, and the words for it. */
const labelOf = (value: unknown, fields: readonly ShownField[]) => {
  const holding = fields.filter(field => isSame(field.value, value))
  const [label, ...others] = new Set(holding.map(field => field.label))
  return { label: others.length ? undefined : label, options: holding.flatMap(({ options = [] }) => options) }
}

const MOST_SHOWN = 160
/** Of long texts, what stands where they begin to differ: the answers must stay on the screen. */
const excerpts = (texts: readonly [string, string]) => {
  const [one, other] = texts
  if (Math.max(one.length, other.length) <= MOST_SHOWN) return texts
  let same = 0
  while (same < one.length && one[same] === other[same]) same++
  const from = Math.max(0, same - MOST_SHOWN / 4)
  return texts.map(text => {
    const end = text.length > from + MOST_SHOWN ? '…' : ''
    return `${from ? '…' : ''}${text.slice(from, from + MOST_SHOWN)}${end}`
  })
}

/** Where an exercise stands: in a superset, which is called by its exercises, or with series of its own. */
const shownPlace = (place: unknown, versions: readonly unknown[], { path }: Clash) => {
  const { superset, sets } = place as { superset?: string; sets?: unknown }
  const [field, value] = superset
    ? ['superset', titleAt(versions, [...path.slice(0, -2), superset])]
    : ['sets', sets]
  return `${nameOf(field as string)}: ${String(value)}`
}

/** Such as an exercise that one has taken away while the other one has changed it. */
const goneText = ({ theirs, mine }: Clash) => {
  if (theirs === undefined) return t('kit.form.THEIRSISGONE')
  return mine === undefined ? t('kit.form.MINEWASREMOVED') : undefined
}

type Versions = readonly [edited: unknown, stored: unknown, start: unknown]

/** Names the field, or what it is a part of, and shows both values if they are no more than texts. */
const textOf = (clash: Clash, versions: Versions, fields: readonly ShownField[]) => {
  const { path, theirs, mine } = clash
  const [edited, stored, start] = versions
  const field = path.at(-1)!
  const { label, options } = labelOf(mine, fields)
  const name = nameOf(field) ?? label
  const whole = path.map(nameOf).findLast(Boolean)
  const title = titleAround(versions, path)
  const isPlace = field === 'stands'
  if ((isPlace || [theirs, mine].flat().every(isText)) && (name || !whole)) {
    const texts = isPlace
      ? ([shownPlace(theirs, [stored, start, edited], clash), shownPlace(mine, versions, clash)] as const)
      : ([shown(field, theirs, options), shown(field, mine, options)] as const)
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
  return [about, goneText(clash)].filter(Boolean).join('\n')
}

const ask = (clash: Clash, versions: Versions, fields: readonly ShownField[]) =>
  confirm({
    title: t('kit.form.CHANGEDMEANWHILE'),
    text: textOf(clash, versions, fields),
    confirmLabel: t('kit.form.KEEPMINE'),
    otherLabel: t('kit.form.KEEPTHEIRS'),
    harmless: true,
  })

/** Where both have changed the same, the person says whose value stays. Nothing when a question was dismissed. */
const joinChanges = async <Values extends object>(
  stored: Values,
  start: Values,
  edited: Values,
  fields: readonly ShownField[],
) => {
  const kept: unknown[] = []
  for (;;) {
    const given = kept.values()
    const open: Clash[] = []
    const joined = mergeEdit(stored, start, edited, clash => {
      const answer = given.next()
      if (answer.done) open.push(clash)
      return answer.done ? clash.theirs : answer.value
    })
    // What somebody answers may leave another question.
    const [clash] = open
    if (!clash) return joined
    const answer = await ask(clash, [edited, stored, start], fields)
    if (answer === 'dismissed') return undefined
    kept.push(answer === 'confirmed' ? clash.mine : clash.theirs)
  }
}

interface OpenEdit<Values> {
  /** What it began with. */
  start: () => Values
  values: () => Values
  /** Where they are typed, so that a question can name them. */
  fields?: () => readonly ShownField[]
  /** What is stored by now; nothing where that is not known. */
  stored: () => Values | undefined
  /** Lets it go on from what is stored, with what has become of both versions. */
  goOn: (stored: Values, joined: Values) => void
}

const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/** The news of a change may come after the refusal that speaks of it. */
const newsOf = async <Values>({ start, stored }: OpenEdit<Values>) => {
  for (let tries = 0; tries < 50; tries++) {
    const found = stored()
    if (!found || !isSame(found, start())) return found
    await pause(100)
  }
  return undefined
}

/** Saves an edit. When others have changed the same document meanwhile, it joins both versions, and tries again. */
export const saveJoined = async <Values extends object, Result>(
  edit: OpenEdit<Values>,
  save: () => Promise<Result>,
  triesLeft = 5,
): Promise<Result> => {
  try {
    return await save()
  } catch (refusal) {
    const isOutdated = refusal instanceof Refused && refusal.code === 'changedMeanwhile'
    const stored = isOutdated && triesLeft ? await newsOf(edit) : undefined
    const joined =
      stored && (await joinChanges(stored, copy(edit.start()), copy(edit.values()), edit.fields?.() ?? []))
    if (!joined) throw refusal
    edit.goOn(stored, joined)
    return saveJoined(edit, save, triesLeft - 1)
  }
}
