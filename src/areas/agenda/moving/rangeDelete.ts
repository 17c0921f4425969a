import { formatShortDay, formatShortMoment } from '@/core/helpers/dateTime'
import { plannedAt } from '@/core/helpers/days'
import { namesText } from '@/areas/sharing'
import { t } from '@/i18n'
import { series } from '@/kit/actions'
import type { Period } from '@/kit/calendar'
import { askAndDo, toast } from '@/kit/messages'
import { shownCalendars } from '../calendars'
import { isAllDay } from '../agendaItem'
import { clientsWithoutMailText, tellsClients } from '../items/clientsWithoutMail'
import { keptPaymentsText } from '../items/deleting'
import { canManage } from './moving'
import { removeItem } from './removing'
import type { ShownItem } from '../overview/shownItems'

/**
 * Whether the button that deletes the selected period is enabled. A selection of up to 30 minutes is probably
 * unintended.
 */
export const canDeleteRange = ({ start, end }: Period) => end.getTime() - start.getTime() > 30 * 60_000

const limitsOf = ({ start, end, allDay }: Period) => {
  if (allDay) return { from: formatShortDay(start), to: formatShortDay(new Date(end.getTime() - 1)) }
  return { from: formatShortMoment(start), to: formatShortMoment(end) }
}

/** Returns the items that start within the selection. All-day items are only included if whole days are selected. */
const itemsIn = ({ start, end, allDay }: Period, items: readonly ShownItem[]) =>
  items.filter(({ item }) => plannedAt(item) >= start && plannedAt(item) < end && (allDay || !isAllDay(item)))

/** The maximum number of items that the confirmation dialog names. */
const MAX_NAMES = 5

/** Deletes the items within the selection after a confirmation. Skips items that the user is not allowed to delete. */
export const deleteRange = async (marked: Period, items: () => readonly ShownItem[]) => {
  // The agenda also shows items of other calendars, if a team member whose calendar is chosen takes part in them. These
  // items are not deleted.
  const deletable = () =>
    itemsIn(marked, items()).filter(
      ({ type, item }) => shownCalendars.value.includes(item.owner) && canManage(type, item),
    )
  const itemsToDelete = deletable()
  if (!itemsToDelete.length) {
    const hasItemsOfOthers = itemsIn(marked, items()).length > 0
    return hasItemsOfOthers
      ? toast(t('modals.moveAgendaEvent.CANTMOVEBODY'), { title: t('modals.moveAgendaEvent.CANTMOVETITLE') })
      : toast(t('dashboard.swal.NOEVENTDAY'), { title: t('dashboard.swal.NOEVENTS') })
  }
  const titles = itemsToDelete.map(({ item }) => t('kit.form.NAMED', { name: item.title }))
  const names = namesText(titles.length, titles, MAX_NAMES)
  const sessionIds = itemsToDelete.flatMap(({ type, item }) => (type === 'liveSession' ? item._id : []))
  await askAndDo({
    title: t('dashboard.swal.DELETEALLTASK'),
    text:
      t('dashboard.swal.YOUWANT', { ...limitsOf(marked), names }) +
      (itemsToDelete.some(({ type, item }) => tellsClients(type, item))
        ? ` ${t('dashboard.swal.CLIENTSTOLD')}`
        : '') +
      keptPaymentsText(itemsToDelete.map(({ item }) => item)) +
      (await clientsWithoutMailText({ sessionIds })),
    confirmLabel: t('kit.message.DELETE'),
    action: () => {
      // If the user tries again after a failure, delete only the remaining items.
      const remainingIds = new Set(deletable().map(({ item }) => item._id))
      return series(
        itemsToDelete
          .filter(({ item }) => remainingIds.has(item._id))
          .map(
            ({ type, item }) =>
              () =>
                removeItem(type, item._id),
          ),
      )
    },
    success: { title: t('dashboard.swal.DELETE'), text: t('dashboard.swal.EVENTS') },
  })
}
