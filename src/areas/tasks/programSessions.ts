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
 * What programs put onto the agenda for several people, at most: who has one already does not get it again. Empty where
 * they hold no sessions.
 */
export const sessionsText = async (programIds: readonly string[], people: number) => {
  if (people < 2) return ''
  const counts = await Promise.all(programIds.map(countSessions))
  const each = counts.reduce((sum, count) => sum + count, 0)
  return each ? t('modals.multipleAsign.SESSIONS', { each, total: each * people }) : ''
}

/** Asks before they come. True without a question where there are none. */
export const mayBringSessions = async (programIds: readonly string[], people: number) => {
  const text = await sessionsText(programIds, people)
  if (!text) return true
  const answer = await confirm({
    title: t('modals.multipleAsign.SESSIONSTITLE'),
    text,
    confirmLabel: t('modals.multipleAsign.ASSIGN'),
    harmless: true,
  })
  return answer === 'confirmed'
}
