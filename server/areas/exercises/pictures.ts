import { inTeam } from '../../connection/rights'
import { db } from '../../store/store'
import { picturesOf } from '../library'

const WITH_PICTURES = { fields: { images: 1 } } as const

/**
 * What a team has uploaded for its exercises, and the pictures of the platform's. Workouts go on showing those of
 * an exercise that was deleted, or that has got another picture.
 */
export const allPictures = (team: string, among?: readonly string[]) => {
  const members = db.Professionals.find(inTeam(team), { fields: { userId: 1 } })
  const exercises = db.Exercises.find({ $or: [{ team }, { public: true }] }, WITH_PICTURES)
  return db.Images.find({
    ...(among && { _id: { $in: among } }),
    $or: [
      { 'meta.type': 'exercisePhoto', userId: { $in: members.map(({ userId }) => userId) } },
      { _id: { $in: picturesOf(exercises) } },
    ],
  })
}
