import { mergeEdit, type Clash } from '@/both/edits'
import { dayOf, isDay } from '@/core/helpers/days'
import { findText, t } from '@/i18n'
import { dayText } from '../inputs/typedDays'
import { confirm } from '../messages/questions'

const nameOf = (field: string) => findText(`fields.${field.toUpperCase()}`)

/** Stored words, such as "female", have a text below the name of their field. */
const shown = (field: string, value: unknown): string => {
  if (Array.isArray(value)) return value.map(member => shown(field, member)).join(', ')
  if (value instanceof Date) return dayText(dayOf(value))
  const text = String(value ?? '')
  return findText(`fields.${field}.${text.toUpperCase()}`) ?? (isDay(text) ? dayText(text) : text)
}

/** Names the field if it has a name, and shows both values if they are no more than texts. */
const textOf = ({ path, theirs, mine }: Clash) => {
  const field = path.findLast(nameOf)
  if (!field) return undefined
  const areTexts = [theirs, mine].flat().every(value => typeof value !== 'object' || value instanceof Date)
  if (field !== path.at(-1) || !areTexts) return nameOf(field)
  return [
    nameOf(field),
    t('kit.form.THEIRS', { value: shown(field, theirs) }),
    t('kit.form.MINE', { value: shown(field, mine) }),
  ].join('\n')
}

const ask = (clash: Clash) =>
  confirm({
    title: t('kit.form.CHANGEDMEANWHILE'),
    text: textOf(clash),
    confirmLabel: t('kit.form.KEEPMINE'),
    cancelLabel: t('kit.form.KEEPTHEIRS'),
    harmless: true,
  })

/**
 * What becomes of a form when others have changed the same document: where both have changed the same, the
 * person says whose value stays. Gives nothing when one of the questions was dismissed.
 */
export const joinChanges = async <Values extends object>(stored: Values, start: Values, edited: Values) => {
  const clashes: Clash[] = []
  mergeEdit(stored, start, edited, clash => clashes.push(clash))
  const kept: unknown[] = []
  for (const clash of clashes) {
    const answer = await ask(clash)
    if (answer === 'dismissed') return undefined
    kept.push(answer === 'confirmed' ? clash.mine : clash.theirs)
  }
  return mergeEdit(stored, start, edited, () => kept.shift())
}
