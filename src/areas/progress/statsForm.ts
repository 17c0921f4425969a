import type { Client } from '@/both/contract/clients'
import { BODY_MEASURES, type BodyMeasure } from '@/both/evolution'
import { formatShortDay } from '@/core/helpers/dateTime'
import { dayToStore, today, type Day } from '@/core/helpers/days'
import { withUnit } from '@/core/helpers/numbers'
import { hasArrived, send } from '@/core/outbox'
import { sessionKeys } from '@/core/session'
import { t } from '@/i18n'
import { useForm } from '@/kit/forms'
import { bodyMeasures, measureOf } from './measures'

/** The entered values, by the id of the metric or the name of the body measurement. */
export interface StatsValues {
  [measure: string]: string | undefined
  day?: Day
}

/** The name under which a client's new measurements wait in the outbox until they are sent. */
export const placeOfStats = (clientId: string) => `stats ${clientId}`

const olderDrafts = sessionKeys<StatsValues>('stats-draft-', { keep: 'account' })

const summaryOf = ({ day, ...values }: StatsValues, { evolution }: Client) => {
  const measures = [...(evolution?.metrics ?? []).map(measureOf), ...bodyMeasures()]
  const filled = measures.filter(({ id }) => values[id])
  const valueTexts = filled.map(({ id, name, unit }) => `${name} ${withUnit(values[id], unit)}`)
  return [formatShortDay(day), ...valueTexts].join(' · ')
}

/**
 * The form for new measurements, for clients and trainers. Saving the form completes the calendar task with the id
 * `task`. `saved` is called with true if the server has stored the measurements, and with false if they will be sent
 * later.
 */
export const useStatsForm = (
  client: () => Client | undefined,
  { task, saved }: { task?: () => string | undefined; saved: (isStored: boolean) => unknown },
) => {
  const metricIds = () => client()?.evolution?.metrics?.map(({ id }) => id) ?? []

  const checkValues = ({ day, ...measures }: StatsValues) => {
    const isEmpty = !Object.values(measures).some(Boolean)
    return {
      ...(isEmpty && { [metricIds()[0] ?? 'neck']: t('clients.clientside.evolution.NOMEASURE') }),
      day: day ? undefined : (t('clients.clientside.evolution.NODATE') as Day),
    }
  }

  const form = useForm((): StatsValues => ({ day: today() }), {
    about: () => client()?._id,
    olderDraftKey: () => olderDrafts(client()!._id),
    validate: checkValues,
    save(values) {
      const measures = BODY_MEASURES.map(name => [name, Number(values[name]) || ''])
      const metrics = metricIds().map(id => [id, values[id] ?? ''])
      const record = {
        ...(Object.fromEntries(measures) as Record<BodyMeasure, number | ''>),
        metrics: Object.fromEntries(metrics) as Record<string, string>,
      }
      const { _id } = client()!
      const entry = send({
        place: placeOfStats(_id),
        title: t('library.nutrition.programs.METRICS'),
        summary: summaryOf(values, client()!),
        call: { name: 'newBodyStats', args: [_id, task?.() || false, record, dayToStore(values.day!)] },
        returnsTo: form.createDraft(values, t('clients.clientside.evolution.ADDRECORD')),
      })
      return hasArrived(entry)
    },
    saved,
  })
  return form
}
