import type { WorkoutContent } from '@/both/contract/workouts'
import { t } from '@/i18n'
import { confirm, showSuccess } from '@/kit/messages'
import type { ItemList } from './useItemList'

type Mode = NonNullable<WorkoutContent['mode']>

const QUESTIONS = {
  standard: ['dashboard.swal.CHANGENORMALMODE', 'dashboard.swal.CHANGEMODEINFO'],
  simple: ['dashboard.swal.CHANGESIMPLEMODE', 'dashboard.swal.CHANGESIMPLEMODEINFO'],
} as const

/** Changes the structure of a workout. First explains what will be lost, and asks for confirmation. */
export const changeMode = async (values: WorkoutContent, mode: Mode, list: ItemList) => {
  if (mode === values.mode) return
  const [title, text] = QUESTIONS[mode]
  const answer = await confirm({
    title: t(title),
    text: t(text),
    confirmLabel: t('dashboard.swal.CHANGEMODE'),
    harmless: true,
  })
  if (answer !== 'confirmed') return
  values.mode = mode
  if (mode === 'simple') list.simplify()
  showSuccess(
    t('dashboard.swal.CHANGED'),
    t(mode === 'simple' ? 'dashboard.swal.WORKOUTSIMPLEMODE' : 'dashboard.swal.WORKOUTNORMALMODE'),
  )
}
