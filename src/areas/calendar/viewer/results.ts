import type { CalEvent } from '@/both/contract/calEvents'
import { colorCompliance } from '@/core/helpers/colors'
import { t } from '@/i18n'
import type { ItemType } from '../kinds'

type Typed = string | number | null
interface Time {
  hours?: Typed
  minutes?: Typed
  seconds?: Typed
}

/** What was reported of something done, as it was typed. */
export interface Report {
  comments?: string
  rpe?: Typed
  compliance?: number
  time?: Time
  calories?: Typed
  distance?: Typed
}

/** As 01:05:00. */
export const resultTime = ({ hours, minutes, seconds }: Time) =>
  [hours, minutes, seconds].map(part => String(part ?? '').padStart(2, '0')).join(':')

export const reportOf = ({
  workout,
  resultCardio,
  payload,
  type,
}: Pick<CalEvent, 'workout' | 'resultCardio' | 'payload'> & { type: ItemType }): Report => {
  if (type === 'registerActivity') {
    const { details, effort, calories, distance, timeHour, timeMinute, timeSecond } = payload ?? {}
    const time =
      timeHour || timeMinute ? { hours: timeHour, minutes: timeMinute, seconds: timeSecond } : undefined
    return { comments: details, rpe: effort, calories, distance, time }
  }
  if (workout) return workout.resultGeneral ?? {}
  return { ...resultCardio, ...resultCardio?.target }
}

/** The figures that there are, each with its unit. */
export const figuresOf = ({ rpe, compliance, time, calories, distance }: Report) => [
  ...(compliance
    ? [{ label: t('clients.tableclients.COMPLIANCEORDER'), value: `${Math.round(compliance)} %` }]
    : []),
  ...(time && Object.values(time).some(Boolean)
    ? [{ label: t('modals.chathistory.DURATION'), value: resultTime(time) }]
    : []),
  ...(rpe
    ? [
        {
          label: t('modals.viewresultgroupworkout.EFFORT'),
          value: `${rpe} / 10`,
          color: colorCompliance(rpe, 'rpe'),
        },
      ]
    : []),
  ...(calories ? [{ label: t('clients.clientside.nutrition.CALORIES'), value: `${calories} kcal` }] : []),
  ...(distance ? [{ label: t('clients.clientside.DISTANCEKM'), value: `${distance} km` }] : []),
]
