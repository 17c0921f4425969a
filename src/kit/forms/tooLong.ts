import { Refused } from '@/core/connection/errors'
import { t } from '@/i18n'
import type { ShownField } from './shownFields'

const lengthOf = (value: unknown) => (typeof value === 'string' || Array.isArray(value) ? value.length : 0)

/** The server knows a field by its stored name, people by its label: of what is too long, the one that holds so much. */
export const inWordsOf = (fields: readonly ShownField[], error: unknown) => {
  const most = error instanceof Refused && error.more.tooLong?.most
  const found = most && fields.find(({ value }) => lengthOf(value) > most)
  return found ? new Refused('fieldTooLong', t('refusals.TOOLONGIN', { field: found.label, most })) : error
}
