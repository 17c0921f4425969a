import { computed, ref } from 'vue'
import type { Client } from '@/both/contract/clients'
import { callQuietly } from '@/core/connection'
import { dayToStore, today, type Day } from '@/core/helpers/days'
import { t } from '@/i18n'
import { useForm } from '@/kit/forms'

export const VIEWS = ['front', 'side', 'back'] as const
export type View = (typeof VIEWS)[number]

/** The ids of uploaded pictures. */
export type PhotoValues = { day?: Day } & { [V in View]?: string }

/** One form for clients and trainers: of whom, for which task of the calendar, and what follows. */
export const usePhotosForm = (
  client: () => Client | undefined,
  { task, saved }: { task?: () => string | undefined; saved: () => unknown },
) => {
  /** Of each view, whether a picture is on its way: a set is saved once all have arrived. */
  const underway = ref<{ [V in View]?: boolean }>({})
  const form = useForm((): PhotoValues => ({ day: today() }), {
    validate: values => ({
      day: !values.day && t('clients.clientside.evolution.NODATE'),
      front: !VIEWS.some(view => values[view]) && t('newphotos.JUSTONE'),
    }),
    save: ({ day, front, side, back }) =>
      callQuietly('newPhotosForClient', client()!._id, front, side, back, task?.(), dayToStore(day!)),
    saved,
  })
  return { form, underway, isUploading: computed(() => VIEWS.some(view => underway.value[view])) }
}
