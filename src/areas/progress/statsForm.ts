import type { Client } from '@/both/contract/clients'
import { BODY_MEASURES, type BodyMeasure } from '@/both/evolution'
import { callQuietly } from '@/core/connection'
import { dayToStore, today, type Day } from '@/core/helpers/days'
import { t } from '@/i18n'
import { useForm } from '@/kit/forms'
import { isDecimal } from '@/kit/inputs/decimals'

/** By the id of the metric or the name of the body measure. */
export interface StatsValues {
  [measure: string]: string | undefined
  day?: Day
}

/** One form for clients and trainers: of whom, for which task of the calendar, and what follows. */
export const useStatsForm = (
  client: () => Client | undefined,
  { task, saved }: { task?: () => string | undefined; saved: () => unknown },
) => {
  const metricIds = () => client()?.evolution?.metrics?.map(({ id }) => id) ?? []

  const checkValues = (values: StatsValues) => {
    const wrong = Object.entries(values).filter(([name, value = '']) => name !== 'day' && !isDecimal(value))
    const errors = wrong.map(([name]) => [name, t('clients.clientside.evolution.NONUMBER')])
    return {
      ...(Object.fromEntries(errors) as StatsValues),
      day: values.day ? undefined : (t('clients.clientside.evolution.NODATE') as Day),
    }
  }

  return useForm((): StatsValues => ({ day: today() }), {
    validate: checkValues,
    save(values) {
      const measures = BODY_MEASURES.map(name => [name, Number(values[name]) || ''])
      const metrics = metricIds().map(id => [id, values[id] ?? ''])
      const record = {
        ...(Object.fromEntries(measures) as Record<BodyMeasure, number | ''>),
        metrics: Object.fromEntries(metrics) as Record<string, string>,
      }
      return callQuietly('newBodyStats', client()!._id, task?.() || false, record, dayToStore(values.day!))
    },
    saved,
  })
}
