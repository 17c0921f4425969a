import type { SentMeta } from '@/both/contract/core'
import type { Client } from '@/both/contract/clients'
import { randomFileId } from '@/both/ids'
import { formatShortDay } from '@/core/helpers/dateTime'
import { dayToStore, today, type Day } from '@/core/helpers/days'
import { hasArrived, toDeviceFile, send, type FileToSend, type DeviceFile } from '@/core/outbox'
import { sessionKeys } from '@/core/session'
import { t } from '@/i18n'
import { useForm } from '@/kit/forms'
import { showSaved } from '@/kit/waiting'
import { placeOfPhotos, VIEWS, type View } from './photoSets'

/**
 * `front`, `side` and `back` are the ids under which the server will store the photos. `files` has the chosen files by
 * these ids.
 */
export type PhotoValues = { day?: Day; files?: Readonly<Record<string, DeviceFile>> } & {
  [V in View]?: string
}

const olderDrafts = sessionKeys<PhotoValues>('photos-draft-', { keep: 'account' })

/**
 * The form for new photos, for clients and trainers. Saving the form completes the calendar task with the id `task`,
 * and uploads the photos in the background. `saved` is called with a function that shows the success message. Call this
 * function after closing the form.
 */
export const usePhotosForm = (
  client: () => Client | undefined,
  { task, saved }: { task?: () => string | undefined; saved: (showSuccess: () => void) => unknown },
) => {
  const photoToSend = (files: PhotoValues['files'] = {}, id?: string): FileToSend[] => {
    const file = id && files[id]
    if (!file) return []
    const { _id: clientId, subscriptionData } = client()!
    const meta: SentMeta = { professionalId: subscriptionData.professionalId, clientId, type: 'bodyPhoto' }
    const content = new Blob([file.bytes], { type: file.type })
    return [{ id, collection: 'Images', content, meta, name: file.name }]
  }
  const form = useForm((): PhotoValues => ({ day: today() }), {
    about: () => client()?._id,
    olderDraftKey: () => olderDrafts(client()!._id),
    validate: values => ({
      day: !values.day && t('clients.clientside.evolution.NODATE'),
      front: !VIEWS.some(view => values[view]) && t('newphotos.JUSTONE'),
    }),
    save({ files, ...values }) {
      const { _id } = client()!
      const { day, front, side, back } = values
      const entry = send({
        place: placeOfPhotos(_id),
        title: t('clients.clientside.evolution.IMG'),
        summary: formatShortDay(values.day),
        call: {
          name: 'newPhotosForClient',
          args: [_id, front, side, back, task?.(), dayToStore(day!)],
        },
        files: [front, side, back].flatMap(id => photoToSend(files, id)),
        returnsTo: form.createDraft(values, t('landingpage.ADDPHOTOSVERB')),
      })
      return hasArrived(entry)
    },
    saved: isStored => saved(() => showSaved(isStored, t('profactivate.PERFECT'), t('newphotos.UPLOADOK'))),
  })

  const addPhoto = async (view: View, photo: File) => {
    const [id, file] = [randomFileId(), await toDeviceFile(photo, photo.name)]
    form.values.files = { ...form.values.files, [id]: file }
    form.values[view] = id
  }
  return { form, addPhoto }
}
