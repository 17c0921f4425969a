import { PERMISSIONS_TO_SHARE } from '@/both/permissions'
import { permissions } from '@/core/whoAmI'
import { t } from '@/i18n'
import type { RowAction } from '@/kit/grid/columns'
import { openAssignment, openUnassignment, type SharedItem } from './openers'

/**
 * Returns the menu items that assign a library item to many clients, or remove it from many clients. Forms cannot be
 * removed after they were sent. Returns no menu items if the user lacks the permission.
 */
export const sharingActions = (item: SharedItem): RowAction[] => {
  const permission = PERMISSIONS_TO_SHARE[item.kind]
  if (permission && !permissions.value[permission]) return []
  const assign: RowAction = {
    label: t('library.nutrition.programs.ASSIGN'),
    icon: 'misc-users',
    inMenu: true,
    run: () => openAssignment(item),
  }
  const unassign: RowAction = {
    label: t('library.nutrition.programs.UNASSIGN'),
    icon: 'time-calendar-delete',
    inMenu: true,
    run: () => openUnassignment(item),
  }
  return item.kind === 'form' ? [assign] : [assign, unassign]
}
