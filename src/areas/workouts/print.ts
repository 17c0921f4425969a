import type { Client } from '@/both/contract/clients'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { withSubscription } from '@/core/connection'
import { picturesIn } from './shownExercise'

/** Loads the pictures of the exercises, which the current screen may not have loaded, then calls `draw`. */
const withPictures = <Result>({ exercises }: WorkoutCopy, draw: () => Promise<Result>) =>
  withSubscription('exercisesImagesById', [picturesIn(exercises)], draw)

const loadPrintout = async (workout: WorkoutCopy) => {
  const { default: page } = await import('./PrintBasicViewWorkouts.vue')
  return [page, { workout }] as const
}

export const printWorkout = (workout: WorkoutCopy) =>
  withPictures(workout, async () =>
    (await import('@/kit/print')).printComponent(...(await loadPrintout(workout))),
  )

/** Mails a workout to a client. The mail looks like the printed workout. */
export const mailWorkout = (workout: WorkoutCopy, client: Pick<Client, '_id'>) =>
  withPictures(workout, async () => {
    const { mailComponent } = await import('@/kit/print')
    await mailComponent(client, ...(await loadPrintout(workout)), workout.name)
  })
