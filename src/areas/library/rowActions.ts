/** The row actions that most lists of the library have. */
import { t } from '@/i18n'
import type { RowAction } from '@/kit/grid/columns'

type Run = RowAction['run']

export const viewRow = (run: Run): RowAction => ({
  label: t('library.activity.workouts.VIEW'),
  icon: 'misc-eye-line-open',
  inMenu: true,
  run,
})
export const editRow = (run: Run): RowAction => ({
  label: t('library.activity.workouts.EDIT'),
  icon: 'actions-edit-line',
  inMenu: true,
  run,
})
export const duplicateRow = (run: Run): RowAction => ({
  label: t('library.activity.workouts.DUPLICATE'),
  icon: 'actions-duplicate',
  inMenu: true,
  run,
})
export const removeRow = (run: Run): RowAction => ({
  label: t('library.createprogram.DELETE'),
  icon: 'actions-bin',
  inMenu: true,
  critical: true,
  run,
})
