import type { Addon, Plan } from '@/both/contract/products'
import { hasEndedVoucher } from '@/both/products'
import { call } from '@/core/connection'
import { today } from '@/core/helpers/days'
import { t } from '@/i18n'
import type { RowAction } from '@/kit/grid/columns'
import { askAndDo } from '@/kit/messages'
import { copyLink } from './checkoutLink'
import { openAddon, openPlan } from './openers'

const askToRemove = (about: string, action: () => Promise<unknown>) =>
  askAndDo({
    about,
    text: t('dashboard.swal.IFDELETEPLAN'),
    confirmLabel: t('kit.message.DELETE'),
    action,
    success: { title: t('dashboard.swal.ELIMINATED'), text: t('dashboard.swal.DELETEDPLAN') },
  })

const menuOf = (
  product: Plan | Addon,
  actions: Record<'share' | 'edit' | 'remove', () => unknown>,
): RowAction[] => [
  {
    label: t('payments.resume.SHOWLINK'),
    icon: 'misc-link',
    inMenu: true,
    run: actions.share,
    disabled: hasEndedVoucher(product, today()) && t('modals.newaddon.NOTSOLD'),
  },
  { label: t('payments.resume.EDIT'), icon: 'actions-edit-line', inMenu: true, run: actions.edit },
  {
    label: t('payments.externalPays.REMOVE'),
    icon: 'actions-bin',
    inMenu: true,
    critical: true,
    run: actions.remove,
  },
]

export const planMenu = (plan: Plan) =>
  menuOf(plan, {
    share: () => copyLink({ product: plan._id }),
    edit: () => openPlan(plan),
    remove: () => askToRemove(plan.name, () => call('updateRemovedPlanField', plan._id)),
  })

export const addonMenu = (addon: Addon) =>
  menuOf(addon, {
    share: () => copyLink({ addon: addon._id }),
    edit: () => openAddon(addon),
    remove: () => askToRemove(addon.name, () => call('daleteAddonProduct', addon._id)),
  })
