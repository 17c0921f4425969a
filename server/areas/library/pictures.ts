import type { Selector } from '@/both/selector/types'
import { inTeam } from '../../connection/rights'
import { db } from '../../store/store'
import { picturesOf } from './items'

const WITH_PICTURES = { fields: { images: 1 } } as const

/**
 * For one kind of item: of some pictures those that the team has uploaded for it, and the platform's. Who holds an
 * item elsewhere goes on seeing the pictures when it is deleted, or has got others.
 */
export const picturesAmongOf =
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
