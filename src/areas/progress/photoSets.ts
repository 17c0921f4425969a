import type { PhotoSet } from '@/both/contract/evolution'
import { Images, fileLink } from '@/collections'
import { t } from '@/i18n'
import { VIEWS, type View } from './photosForm'

const NAMES = { front: 'FRONT', side: 'SIDEVIEW', back: 'BACK' } as const
export const viewName = (view: View) => t(`clients.clientside.evolution.${NAMES[view]}`)

/** The three places of a set; one without a picture, or whose picture has not arrived yet, stays empty. */
export const picturesIn = (photos: PhotoSet) =>
  VIEWS.map(view => {
    const id = photos[view]
    const file = id ? Images.findOne(id) : undefined
    return { view, id: file?._id, thumbnail: file && fileLink(file, 'thumbnail') }
  })

/** Where new photos of a client wait until the server has them. */
export const placeOfPhotos = (clientId: string) => `photos ${clientId}`
