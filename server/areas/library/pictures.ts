import type { Selector } from '@/both/selector/types'
import { inTeam } from '../../connection/rights'
import { db } from '../../store/store'
import { picturesOf } from './items'

const WITH_PICTURES = { fields: { images: 1 } } as const

/**
 * For one kind of item: what a team has uploaded for it, and the pictures of the platform's. Who holds an item
 * elsewhere goes on seeing the pictures when it is deleted, or has got others.
 */
export const allPicturesOf =
  (kind: 'Exercises' | 'Recipes', photoType: string) => (team: string, among?: readonly string[]) => {
    const members = db.Professionals.find(inTeam(team), { fields: { userId: 1 } })
    const available: Selector = { $or: [{ team }, { public: true }] }
    const items = db[kind].find(available, WITH_PICTURES)
    return db.Images.find({
      ...(among && { _id: { $in: among } }),
      $or: [
        { 'meta.type': photoType, userId: { $in: members.flatMap(({ userId }) => userId ?? []) } },
        { _id: { $in: picturesOf(items) } },
      ],
    })
  }
