import type { Selector } from '@/both/selector/types'
import { inTeam } from '../../rights/rights'
import { db } from '../../store/store'
import { picturesOf } from './items'

const WITH_PICTURES = { fields: { images: 1 } } as const

/**
 * Returns a function that finds the pictures of one kind of item by their ids. The function finds pictures that the
 * team has uploaded, and pictures of the platform. Uploaded pictures are found even if their item was deleted or has
 * new pictures, because copies of the item may still show them.
 */
export const pictureFinder =
  (kind: 'Exercises' | 'Recipes', photoType: string) => (team: string, ids: readonly string[]) => {
    const members = db.Professionals.find(inTeam(team), { fields: { userId: 1 } })
    const available: Selector = { images: { $in: ids }, $or: [{ team }, { public: true }] }
    const items = db[kind].find(available, WITH_PICTURES)
    return db.Images.find({
      _id: { $in: ids },
      $or: [
        { 'meta.type': photoType, userId: { $in: members.flatMap(({ userId }) => userId ?? []) } },
        { _id: { $in: picturesOf(items) } },
      ],
    })
  }
