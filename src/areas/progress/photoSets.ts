import type { PhotoSet } from '@/both/contract/evolution'
import { Images, fileLink } from '@/collections'
import { t } from '@/i18n'

export const VIEWS = ['front', 'side', 'back'] as const
export type View = (typeof VIEWS)[number]

const NAMES = { front: 'FRONT', side: 'SIDEVIEW', back: 'BACK' } as const
export const viewName = (view: View) => t(`clients.clientside.evolution.${NAMES[view]}`)

/** Returns the front, side and back photo of a set. A photo has no `id` if it is missing or not loaded yet. */
export const picturesIn = (photos: PhotoSet) =>
  VIEWS.map(view => {
    const id = photos[view]
    const file = id ? Images.findOne(id) : undefined
    return { view, id: file?._id, thumbnail: file && fileLink(file, 'thumbnail') }
  })

/** The name under which a client's new photos wait in the outbox until they are sent. */
export const placeOfPhotos = (clientId: string) => `photos ${clientId}`
