import type { Client } from '@/both/contract/clients'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { call, whileAtHand } from '@/core/connection'
import { professional } from '@/core/whoAmI'

/** The pictures of exercises are at hand only where a screen shows them. */
const withPictures = <Result>(draw: () => Promise<Result>) => whileAtHand('allExercisesImages', [], draw)

const drawing = async (workout: WorkoutCopy) => {
  const { default: page } = await import('./PrintBasicViewWorkouts.vue')
  return [page, { workout }] as const
}

export const printWorkout = (workout: WorkoutCopy) =>
  withPictures(async () => (await import('@/kit/print')).printDrawing(...(await drawing(workout))))

/** Mails a workout to a client, as it is printed. */
export const mailWorkout = (workout: WorkoutCopy, client: Pick<Client, '_id'>) =>
  withPictures(async () => {
    const page = await (await import('@/kit/print')).markupOf(...(await drawing(workout)))
    await call('sendPrint', { _id: client._id }, professional.value, page, workout.name)
  })
