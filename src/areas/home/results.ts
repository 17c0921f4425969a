import { colorCompliance } from '@/core/helpers/colors'
import { t } from '@/i18n'
import type { TimelineItem } from './timeline'

type Typed = string | number | undefined
interface Time {
  hours?: Typed
  minutes?: Typed
}
export interface Result {
  label: string
  value: string
  /** Tells at a glance how it went. */
  color?: string
}

const durationOf = ({ hours, minutes }: Time = {}) => {
  const [h, m] = [Number(hours) || 0, Number(minutes) || 0]
  if (!h && !m) return '-'
  return h ? `${h}h ${m}m` : `${m}m`
}
const effort = (rpe: Typed): Result => ({
  label: t('clients.clientsoptions.EFFORT'),
  value: rpe ? `${rpe} / 10` : '-',
  color: colorCompliance(rpe, 'rpe'),
})
const duration = (time?: Time): Result => ({
  label: t('clients.clientsoptions.DURATION'),
  value: durationOf(time),
})
const distance = (kilometres: Typed): Result => ({
  label: t('clients.clientsoptions.DISTANCE'),
  value: kilometres ? `${kilometres} km` : '-',
})

const resultsOfWorkout = ({ workout }: TimelineItem): Result[] => {
  const { rpe, compliance = 0, time } = workout?.resultGeneral ?? {}
  return [
    effort(rpe),
    {
      label: t('clients.clientsoptions.COMPLIANCE'),
      value: `${compliance}%`,
      color: colorCompliance(compliance, 'compliance'),
    },
    duration(time),
  ]
}

/** How it went, in three figures; nothing for what has no such result. */
export const resultsOf = (item: TimelineItem): Result[] => {
  const { type, completed, resultCardio, payload } = item
  if (!completed) return []
  if (type === 'workout') return resultsOfWorkout(item)
  if (type === 'registerActivity') {
    const { effort: rpe, distance: covered, timeHour: hours, timeMinute: minutes } = payload ?? {}
    return [effort(rpe), distance(covered), duration({ hours, minutes })]
  }
  if (!resultCardio) return []
  const { rpe, target } = resultCardio
  const ofCardio = type === 'cardio' ? [distance(target?.distance)] : []
  return [effort(rpe), ...ofCardio, duration(target?.time)]
}
