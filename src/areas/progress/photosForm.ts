import type { SentMeta } from '@/both/contract/core'
import type { Client } from '@/both/contract/clients'
import { dayToStore, today, type Day } from '@/core/helpers/days'
import { fileToSend, hasArrived, send, type FileToSend } from '@/core/outbox'
import { t } from '@/i18n'
import { useForm } from '@/kit/forms'
import { saySent } from '@/kit/waiting'
import { placeOfPhotos } from './photoSets'

export const VIEWS = ['front', 'side', 'back'] as const
export type View = (typeof VIEWS)[number]

/** The ids that the pictures will have. */
export type PhotoValues = { day?: Day } & { [V in View]?: string }

/**
 * One form for clients and trainers: of whom, for which task of the calendar, and what follows. The pictures leave once
 * they are saved, and nobody has to wait for them.
 */
export const usePhotosForm = (
  client: () => Client | undefined,
  { task, saved }: { task?: () => string | undefined; saved: (say: () => void) => unknown },
) => {
  const chosen = new Map<string, FileToSend>()
  const form = useForm((): PhotoValues => ({ day: today() }), {
    validate: values => ({
      day: !values.day && t('clients.clientside.evolution.NODATE'),
      front: !VIEWS.some(view => values[view]) && t('newphotos.JUSTONE'),
    }),
    save({ day, front, side, back }) {
      const { _id } = client()!
      const entry = send({
        place: placeOfPhotos(_id),
        title: t('clients.clientside.evolution.IMG'),
        call: {
          name: 'newPhotosForClient',
          args: [_id, front, side, back, task?.(), dayToStore(day!)],
        },
        files: [front, side, back].flatMap(id => chosen.get(id ?? '') ?? []),
      })
      return hasArrived(entry)
    },
    saved: isStored => saved(() => saySent(isStored, t('profactivate.PERFECT'), t('newphotos.UPLOADOK'))),
  })

  const choose = (view: View, photo: File) => {
    const { _id: clientId, subscriptionData } = client()!
    const meta: SentMeta = { professionalId: subscriptionData.professionalId, clientId, type: 'bodyPhoto' }
    const file = fileToSend('Images', photo, meta)
    chosen.set(file.id, file)
    form.values[view] = file.id
  }
  return { form, choose }
}
