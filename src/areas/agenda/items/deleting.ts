import { seriesIdOf, type AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import type { LiveSession } from '@/both/contract/liveSessions'
import { t } from '@/i18n'
import { withQuestionWords, confirm, showSuccess } from '@/kit/messages'
import { removeItem } from '../moving/removing'
import { clientsWithoutMailText, tellsClients } from './clientsWithoutMail'

const TEXTS = {
  liveSession: {
    title: 'modals.viewevent.JUSTTHIS',
    text: 'modals.viewevent.PERIODIC',
    single: 'modals.viewevent.DELETESESSION',
    done: 'library.activity.videosessions.DELETEOK',
  },
  calEventProf: {
    title: 'modals.viewevent.JUSTTHISMEETING',
    text: 'modals.viewevent.PERIODICMEETING',
    single: 'modals.viewevent.DELETEMEETING',
    done: 'library.activity.videosessions.DELETEOKMEETING',
  },
  reminder: {
    title: 'modals.viewevent.JUSTTHISREMINDER',
    text: 'modals.viewevent.PERIODICREMINDER',
    single: 'modals.viewevent.DELETEREMINDER',
    done: 'library.activity.videosessions.DELETEOKREMINDER',
  },
  privateEvent: {
    title: 'modals.viewevent.JUSTTHISPRIVATE',
    text: 'modals.viewevent.PERIODICPRIVATE',
    single: 'modals.viewevent.DELETEPRIVATE',
    done: 'library.activity.videosessions.DELETEOKPRIVATE',
  },
} as const

/**
 * Asks which dates of a series to change. Returns "confirmed" for this date and all following dates, "other" for this
 * date alone, and "dismissed" if the user cancels.
 */
export const askWhichDatesChange = (type: AgendaKind) =>
  confirm({
    title: t(TEXTS[type].title),
    text: t('modals.viewevent.EARLIERSTAY'),
    otherLabel: t(TEXTS[type].single),
    confirmLabel: t('modals.viewevent.ANDFOLLOWING'),
    harmless: true,
  })

const remove = (type: AgendaKind, { _id, title }: AgendaItem, series?: string) =>
  withQuestionWords(
    () => ({ about: title, confirmLabel: t('kit.message.DELETE') }),
    () => removeItem(type, _id, series),
  )

const clientsToTellText = async (type: AgendaKind, { _id }: AgendaItem, ofSeries?: 'all') =>
  type === 'liveSession' ? clientsWithoutMailText({ sessionIds: [_id], ofSeries }) : ''

/**
 * Asks whether to delete a single date or the whole series, and deletes it. Returns a text that names the clients who
 * get no mail about the change, or undefined if nothing was deleted.
 */
const removeFromSeries = async (type: AgendaKind, item: AgendaItem, series: string) => {
  const { title, text, single } = TEXTS[type]
  const [other, confirmed] = await Promise.all([
    clientsToTellText(type, item),
    clientsToTellText(type, item, 'all'),
  ])
  const answer = await confirm({
    title: t(title),
    text: t(text) + confirmed,
    otherLabel: t(single),
    confirmLabel: t('modals.viewevent.DELETESERIE'),
    action: () => remove(type, item, series),
  })
  if (answer === 'other') await remove(type, item)
  return { other, confirmed, dismissed: undefined }[answer]
}

/**
 * Says that participants lose their places, and whether their vouchers are refunded. Empty if no participant loses a
 * place.
 */
const lossText = (type: AgendaKind, item: AgendaItem) => {
  if (!tellsClients(type, item)) return ''
  const { useVoucher } = item as LiveSession
  return ` ${t(useVoucher ? 'modals.newevent.PLACESLOSTVOUCHER' : 'modals.newevent.PLACESLOST')}`
}

/**
 * Says that vouchers do not get back the sessions that have begun, even if they are deleted. Empty if none of these
 * sessions uses vouchers.
 */
export const keptPaymentsText = (items: readonly AgendaItem[]) => {
  const isPaid = ({ date, useVoucher, participants, isMovedToPast }: LiveSession) =>
    useVoucher && !!participants?.length && date <= new Date() && !isMovedToPast
  return (items as readonly LiveSession[]).some(isPaid) ? ` ${t('modals.newevent.STAYSDEDUCTED')}` : ''
}

/** Deletes the item or its series after a confirmation. Returns whether anything was deleted. */
export const askAndDelete = async (type: AgendaKind, item: AgendaItem) => {
  const series = seriesIdOf(type, item)
  const loss = lossText(type, item)
  const warning = series ? '' : await clientsToTellText(type, item)
  const answer = await confirm({
    about: item.title,
    text: t('modals.newevent.NOTRETURN') + loss + keptPaymentsText([item]) + warning,
    confirmLabel: t('kit.message.DELETE'),
    action: series ? undefined : () => remove(type, item),
  })
  if (answer !== 'confirmed') return false
  const clientsToTell = series ? await removeFromSeries(type, item, series) : warning
  if (clientsToTell === undefined) return false
  const isLossKnown = !series && (loss || item.date < new Date())
  // Use a general text if it is unknown whether clients have lost a place. A client may have booked while the dialog
  // was open, or may have a place on another date of the series.
  const sessionTextKey = !isLossKnown ? 'DELETEOKSERIES' : loss ? 'DELETEOK' : 'DELETEOKNOBODY'
  const doneKey =
    type === 'liveSession' ? (`library.activity.videosessions.${sessionTextKey}` as const) : TEXTS[type].done
  showSuccess(t('dashboard.swal.DELETE'), t(doneKey) + clientsToTell)
  return true
}
