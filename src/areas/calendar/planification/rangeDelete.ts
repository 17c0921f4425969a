import { lostPlacesText } from '@/areas/agenda'
import { callQuietly, Refused } from '@/core/connection'
import { formatShortDay } from '@/core/helpers/dateTime'
import { plannedAt } from '@/core/helpers/days'
import { t } from '@/i18n'
import { series } from '@/kit/actions'
import type { Period } from '@/kit/calendar'
import { confirm, showSuccess, toast } from '@/kit/messages'
import type { CalendarItem } from '../entries'
import { mayRemove } from '../rights'

/**
 * The error codes for items that have to stay on the calendar: the session has started, or the message was sent. These
 * errors are ignored, so that the other selected items are still removed.
 */
const REASONS_TO_STAY = ['sessionBegun', 'messageSent']
const ignoreReasonsToStay = (reason: unknown) => {
  if (!(reason instanceof Refused && REASONS_TO_STAY.includes(reason.code))) throw reason
}
const removeIfPossible = ({ _id, type }: CalendarItem) =>
  type === 'nutritionPlan'
    ? callQuietly('removeEventNutritionToClient', { _calEventNutrition: { _id } })
    : callQuietly('removeEventToClient', { _id }).catch(ignoreReasonsToStay)

const firstAndLast = ({ start, end }: Period) => ({
  start: formatShortDay(start),
  end: formatShortDay(new Date(end.getTime() - 1)),
})

/** Asks, then deletes the items of the selected days. Completed items need a second confirmation. */
export const deleteRange = async (clientId: string, marked: Period, items: () => readonly CalendarItem[]) => {
  const planned = () =>
    items().filter(item => plannedAt(item) >= marked.start && plannedAt(item) < marked.end)
  const removable = () => planned().filter(mayRemove)
  const itemsToDelete = removable()
  const hasSessions = planned().some(({ type }) => type === 'liveSession')
  const days = firstAndLast(marked)
  if (!itemsToDelete.length) {
    return toast(t('dashboard.swal.NOEVENTDAYDELETE', days), { title: t('dashboard.swal.NOEVENTS') })
  }
  const remove = async (chosen: readonly CalendarItem[]) => {
    // If the user tries again after a failure, delete only the remaining items.
    const remainingIds = new Set(removable().map(({ _id }) => _id))
    await series(chosen.filter(({ _id }) => remainingIds.has(_id)).map(item => () => removeIfPossible(item)))
  }
  const uncompleted = itemsToDelete.filter(({ completed }) => !completed)
  const hasCompleted = uncompleted.length < itemsToDelete.length
  const places = itemsToDelete.filter(({ type }) => type === 'liveSession').length
  const answer = await confirm({
    title: t('kit.message.QUESTION', { action: t('dashboard.calendar.DELETE') }),
    text: [
      t('clients.clientside.planification.DELETEVENTS', { ...days, count: itemsToDelete.length }),
      await lostPlacesText(clientId, places),
      hasSessions && t('clients.clientside.planification.BEGUNSTAYS'),
    ]
      .filter(Boolean)
      .join('\n'),
    confirmLabel: t('kit.message.DELETE'),
    action: hasCompleted ? undefined : () => remove(itemsToDelete),
  })
  if (answer !== 'confirmed') return
  if (hasCompleted) {
    const secondAnswer = await confirm({
      title: t('clients.clientside.planification.ASKDELETEVENTS'),
      text: t('clients.clientside.planification.NOTRETURN', {
        count: itemsToDelete.length - uncompleted.length,
      }),
      otherLabel: t('clients.clientside.planification.OKDELETE'),
      confirmLabel: t('clients.clientside.planification.DELETEFINAL'),
      action: () => remove(itemsToDelete),
    })
    if (secondAnswer === 'dismissed') return
    if (secondAnswer === 'other') {
      if (!uncompleted.length) {
        return toast(t('clients.clientside.planification.NOEVENTS'), { title: t('dashboard.swal.NOEVENTS') })
      }
      await remove(uncompleted)
    }
  }
  showSuccess(t('dashboard.swal.DELETE'), t('clients.clientside.planification.DELETEOK'))
}
