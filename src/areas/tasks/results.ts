import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { clockText } from '@/core/helpers/clock'
import { colorCompliance } from '@/core/helpers/colors'
import { formatNumber, percentSign, withUnit } from '@/core/helpers/numbers'
import { t } from '@/i18n'
import type { ItemType } from './kinds'

type Typed = string | number | null
interface Time {
  hours?: Typed
  minutes?: Typed
  seconds?: Typed
}

/** The result of a completed task. Numbers may be stored as the text that the client has typed. */
export interface Report {
  comments?: string
  /** The trainer has recorded the result for the client. */
  isByTrainer?: boolean
  rpe?: Typed
  compliance?: number
  time?: Time
  calories?: Typed
  distance?: Typed
}

/** Returns the time as a text. 65 minutes are shown as 1 hour and 5 minutes. */
const resultTime = ({ hours, minutes, seconds }: Time) =>
  clockText((Number(hours) || 0) * 3600 + (Number(minutes) || 0) * 60 + (Number(seconds) || 0))

export const reportOf = ({
  workout,
  resultCardio,
  payload,
  type,
  completedByProfessional: isByTrainer,
}: Pick<CalEvent, 'resultCardio' | 'payload' | 'completedByProfessional'> & {
  type: ItemType
  workout?: Pick<WorkoutCopy, 'resultGeneral'>
}): Report => {
  if (type === 'registerActivity') {
    const { details, effort, calories, distance, timeHour, timeMinute, timeSecond } = payload ?? {}
    const time = { hours: timeHour, minutes: timeMinute, seconds: timeSecond }
    return { comments: details, rpe: effort, calories, distance, time }
  }
  if (workout) return { ...workout.resultGeneral, isByTrainer }
  return { ...resultCardio, ...resultCardio?.target }
}

/** Returns the numbers that the result contains, each with its unit. */
export const figuresOf = ({ rpe, compliance, time, calories, distance }: Report) => [
  ...(compliance !== undefined
    ? [
        {
          label: t('clients.tableclients.COMPLIANCEORDER'),
          value: `${Math.round(compliance)}${percentSign.value}`,
          color: colorCompliance(compliance, 'compliance'),
        },
      ]
    : []),
  ...(time && Object.values(time).some(Boolean)
    ? [{ label: t('modals.chathistory.DURATION'), value: resultTime(time) }]
    : []),
  ...(rpe
    ? [
        {
          label: t('modals.viewresultgroupworkout.EFFORT'),
          value: `${formatNumber(rpe)} / 10`,
          color: colorCompliance(rpe, 'rpe'),
        },
      ]
    : []),
  ...(calories
    ? [{ label: t('clients.clientside.nutrition.CALORIES'), value: withUnit(calories, 'kcal') }]
    : []),
  ...(distance ? [{ label: t('clients.clientside.DISTANCEKM'), value: withUnit(distance, 'km') }] : []),
]
