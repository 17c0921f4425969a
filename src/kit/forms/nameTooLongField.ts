import { Refused } from '@/core/connection/errors'
import { t } from '@/i18n'
import type { ShownField } from './shownFields'

const lengthOf = (value: unknown) => (typeof value === 'string' || Array.isArray(value) ? value.length : 0)

/**
 * Adds the label of the field to a "too long" error of the server. The server does not know the labels, so this
 * function looks for a field whose value is too long.
 */
export const nameTooLongField = (fields: readonly ShownField[], error: unknown) => {
  const most = error instanceof Refused && error.more.tooLong?.most
  const tooLongField = most && fields.find(({ value }) => lengthOf(value) > most)
  return tooLongField
    ? new Refused('fieldTooLong', t('refusals.TOOLONGIN', { field: tooLongField.label, most }))
    : error
}
