import { tasksByDay } from '@/both/programWeeks'
import { Programs } from '@/collections'
import { whileAtHand } from '@/core/connection'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'

const countSessions = (programId: string) =>
  whileAtHand('programById', [{ programId }], () => {
    const weeks = Programs.findOne(programId)?.program?.weeks ?? []
    return tasksByDay(weeks)
      .flat()
      .filter(({ type }) => type === 'liveSession').length
  })

/**
 * What programs put onto the agenda for several people at the same hours; empty where they hold no sessions. How many
 * people it will be is not always known.
 */
export const sessionsText = async (programIds: readonly string[], people?: number) => {
  if (people !== undefined && people < 2) return ''
  const counts = await Promise.all(programIds.map(countSessions))
  const each = counts.reduce((sum, count) => sum + count, 0)
  if (!each) return ''
  return people
    ? t('modals.multipleAsign.SESSIONS', { each, total: each * people })
    : t('modals.multipleAsign.SESSIONSEACH', { each })
}

/** Asks before they come. True without a question where there are none. */
export const mayBringSessions = async (programIds: readonly string[], people?: number) => {
  const text = await sessionsText(programIds, people)
  if (!text) return true
  const answer = await confirm({
    title: t('modals.multipleAsign.SESSIONSTITLE'),
    text,
    cancelLabel: t('payments.resume.CANCEL'),
    confirmLabel: t('modals.multipleAsign.ASSIGN'),
    harmless: true,
  })
  return answer === 'confirmed'
}
