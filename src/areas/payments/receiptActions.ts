import type { Receipt } from '@/both/contract/payments'
import { isMobile } from '@/kit/widths'
import { openDialog } from '@/kit/dialogs'
import type { RowAction } from '@/kit/grid/columns'
import { askAndDo, showError, showSuccess } from '@/kit/messages'
import { phoneApp } from '@/core/phoneApp'
import { pathForWithParams } from '@/core/routing'
import { call } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { permissions } from '@/core/whoAmI'
import { t, type KeyAfter } from '@/i18n'
import { createMail } from './createMail'
import { payerName, productName, stateText } from './receipts'
import type { IconName } from '@/kit/icons'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newReceiptModal: true
    payReceiptsFilterModal: true
    viewReceiptModal: true
  }
}

/** The receipt that is open in `viewReceiptModal`. */
export const newReceipt = sessionKey<Receipt>('newReceipt')

const openViewReceiptModal = (receipt: Receipt) => {
  newReceipt.set(receipt)
  openDialog('viewReceiptModal', { staticBackdrop: true })
}

/** Opens the receipt in a new tab, which prints it. */
const exportReceipt = ({ _id }: Receipt) =>
  window.open(pathForWithParams('openReceipt', 'id', _id), '_blank', 'noopener')

const changeState = ({ _id: receiptId, state }: Receipt) => {
  const newState = state === 'pending' ? 'payed' : 'pending'
  return askAndDo({
    title: t('payments.general.UPDATEINVOICE', { newState: stateText(newState) }),
    confirmLabel: t('payments.general.UPDATESTATE'),
    harmless: true,
    action: () => call('updateReceiptState', { receiptId, newState }),
    success: { title: t('profactivate.PERFECT'), text: t('payments.general.UPDATEDINVOICE') },
  })
}

const deleteReceipt = (receipt: Receipt) =>
  askAndDo({
    about: [productName(receipt.products), payerName(receipt)].filter(Boolean).join(', '),
    text: t('dashboard.swal.IFDELETERECEIPT'),
    confirmLabel: t('kit.message.DELETE'),
    action: () => call('removeReceipt', { receiptId: receipt._id }),
    success: { title: t('dashboard.swal.ELIMINATED'), text: t('dashboard.swal.DELETEDRECEIPTINFO') },
  })

export const mailReceipt = async (receipt: Receipt) => {
  const { mailTo } = await import('@/kit/print')
  await mailTo({ _id: receipt.clientId }, () => [createMail(receipt), t('payments.resume.RECEIPT')])
}

const sendMail = async (receipt: Receipt) => {
  try {
    await mailReceipt(receipt)
  } catch (reason) {
    return showError(reason)
  }
  showSuccess(t('dashboard.swal.SEND'), t('dashboard.swal.RECEIPTSEND'))
}

/** An item in the menu of a receipt. */
type Command = [key: KeyAfter<'payments.externalPays'>, icon: IconName, run: (receipt: Receipt) => unknown]
const COMMANDS: Command[] = [
  ['SEEDOCUMENT', 'misc-document', openViewReceiptModal],
  ['CHANGESTATUS', 'misc-restart', changeState],
  ['EXPORT', 'actions-print', exportReceipt],
  ['SENDMAIL', 'misc-email', sendMail],
  ['REMOVE', 'actions-bin', deleteReceipt],
]
/**
 * Whether the menu contains the command `run`. Printing is not offered on phones and in the phone app, and changing or
 * deleting receipts requires a permission.
 */
const isOffered = (run: unknown) => {
  if (run === exportReceipt) return !isMobile.value && !phoneApp.isPresent
  return permissions.value.accessPlanAndProducts || ![changeState, deleteReceipt].includes(run as never)
}

export const receiptMenu = (receipt: Receipt): RowAction[] =>
  COMMANDS.filter(([, , run]) => isOffered(run)).map(([key, icon, run]) => ({
    label: t(`payments.externalPays.${key}`),
    icon,
    inMenu: true,
    critical: run === deleteReceipt,
    run: () => run(receipt),
  }))
