import type { DayTask } from '@/both/contract/programs'
import { Forms } from '@/collections'
import { t } from '@/i18n'

/** Returns the text below the title of a task, such as the time and place of a live session. */
export const detailOf = (task: DayTask) => {
  if (task.type === 'cardio' || task.type === 'nextProgramStart') return task.cardioText
  if (task.type === 'programMsg') return `${task.time.padStart(2, '0')}:00 · ${task.msgText ?? ''}`
  if (task.type === 'programForm') return Forms.findOne(task.formId)?.name
  if (task.type !== 'liveSession') return undefined
  const place = task.session.sessionType === 'face2face' ? 'PRESENTIAL' : 'ONLINE'
  return `${task.session.date} · ${t(`dashboard.nexttasks.${place}`)}`
}
