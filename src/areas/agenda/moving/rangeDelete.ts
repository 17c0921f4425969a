import { formatShortDay, formatShortMoment } from '@/core/helpers/dateTime'
import { plannedAt } from '@/core/helpers/days'
import { namesText } from '@/areas/sharing'
import { t } from '@/i18n'
import { series } from '@/kit/actions'
import type { Stretch } from '@/kit/calendar'
import { askAndDo, toast } from '@/kit/messages'
import { shownCalendars } from '../calendars'
import { isAllDay } from '../agendaItem'
import { byHandText } from '../items/byHand'
import { canManage } from './moving'
import { removeItem } from './removing'
import type { ShownItem } from '../overview/shownItems'

/** Less than an hour was hardly marked on purpose. */
export const canClear = ({ start, end }: Stretch) => end.getTime() - start.getTime() > 30 * 60_000

const limitsOf = ({ start, end, allDay }: Stretch) => {
  if (allDay) return { from: formatShortDay(start), to: formatShortDay(new Date(end.getTime() - 1)) }
  return { from: formatShortMoment(start), to: formatShortMoment(end) }
}

/** What begins within the marked time; marked hours leave alone what takes the whole day. */
const foundIn = ({ start, end, allDay }: Stretch, items: readonly ShownItem[]) =>
  items.filter(({ item }) => plannedAt(item) >= start && plannedAt(item) < end && (allDay || !isAllDay(item)))

/** Of several, the first are named. */
const NAMED = 5

/** Clears the marked time of what is shown there and may be deleted. */
export const deleteRange = async (marked: Stretch, items: () => readonly ShownItem[]) => {
  // Who only attends something keeps it.
  const deletable = () =>
    foundIn(marked, items()).filter(
      ({ type, item }) => shownCalendars.value.includes(item.owner) && canManage(type, item),
    )
  const found = deletable()
  if (!found.length) {
    const isOthers = foundIn(marked, items()).length > 0
    const text = t(isOthers ? 'modals.moveAgendaEvent.CANTMOVEBODY' : 'dashboard.swal.NOEVENTDAY')
    return toast(text, { title: t('dashboard.swal.NOEVENTS') })
  }
  const titles = found.map(({ item }) => `«${item.title}»`)
  const names = namesText(titles.length, titles, NAMED)
  const sessionIds = found.flatMap(({ type, item }) => (type === 'liveSession' ? item._id : []))
  await askAndDo({
    title: t('dashboard.swal.DELETEALLTASK'),
    text: t('dashboard.swal.YOUWANT', { ...limitsOf(marked), names }) + (await byHandText({ sessionIds })),
    confirmLabel: t('kit.message.DELETE'),
    // Read anew: after a failure only what is left goes.
    action: () =>
      series(
        deletable().map(
          ({ type, item }) =>
            () =>
              removeItem(type, item._id),
        ),
      ),
    success: { title: t('dashboard.swal.DELETE'), text: t('dashboard.swal.EVENTS') },
  })
}
