import { tasksByDay } from '@/both/programWeeks'
import { Programs } from '@/collections'
import { withSubscription } from '@/core/connection'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'

const countSessions = (programId: string) =>
  withSubscription('programById', [{ programId }], () => {
    const weeks = Programs.findOne(programId)?.program?.weeks ?? []
    return tasksByDay(weeks)
      .flat()
      .filter(({ type }) => type === 'liveSession').length
  })

/**
 * Says how many sessions the programs will add to the trainer's agenda. Returns an empty text if there are no sessions,
 * or if `people` is 1. The number is a maximum, because clients who already have a program do not get it again.
 */
export const sessionsText = async (programIds: readonly string[], people: number) => {
  if (people < 2) return ''
  const counts = await Promise.all(programIds.map(countSessions))
  const each = counts.reduce((sum, count) => sum + count, 0)
  return each ? t('modals.multipleAsign.SESSIONS', { each, total: each * people }) : ''
}

/**
 * If the programs would add sessions for several people to the trainer's agenda, asks for confirmation. Returns whether
 * to continue.
 */
export const confirmNewSessions = async (programIds: readonly string[], people: number) => {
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
