import type { WorkoutContent } from '@/both/contract/workouts'
import { formatShortDay } from '@/core/helpers/dateTime'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { draftsOf, offerDrafts, type FormDraft } from '@/kit/drafts'
import { openEditor, type WorkoutPlace } from '../openers'

export interface WorkoutValues extends WorkoutContent {
  /** Whether to save the workout in the library, too, when it is planned for a client. */
  alsoInLibrary: boolean
}

/** An unsaved workout. Drafts are kept on this device, and the functions below offer to continue them. */
type WorkoutDraft = FormDraft<WorkoutPlace, WorkoutValues>

export const workoutDrafts = draftsOf<WorkoutDraft>('autoSaveWorkout-', {
  /**
   * Ignores the workout of a task and the date of an event, so that the draft is found even if they have changed.
   */
  identify: place => ({ ...place, workout: undefined, date: undefined }),
  /** Converts drafts of earlier versions of the application, which stored `alsoInLibrary` next to `values`. */
  migrate: ({ start, values, ...draft }: WorkoutDraft & { alsoInLibrary?: boolean }) => ({
    ...draft,
    start: { ...start, alsoInLibrary: false },
    values: { ...values, alsoInLibrary: values.alsoInLibrary ?? !!draft.alsoInLibrary },
  }),
})

/** Returns the first date for which the workout is planned. Undefined for workouts of the library and of programs. */
const dateOf = (place: WorkoutPlace) => {
  if (place.kind === 'newEvents') return place.dates[0]
  return place.kind === 'event' ? place.date : undefined
}
const titleOf = (place: WorkoutPlace) => {
  const date = dateOf(place)
  return date
    ? t('library.activity.workouts.NOTSAVEON', { day: formatShortDay(date) })
    : t('library.activity.workouts.NOTSAVE')
}

const offer = (
  isWanted: (place: WorkoutPlace) => boolean,
  editor: Omit<Parameters<typeof openEditor>[0], 'place'> = {},
) =>
  offerDrafts(workoutDrafts, {
    isWanted,
    textsOf: ({ place, values }) => ({
      title: titleOf(place),
      text: t('library.activity.workouts.CONTINUE', {
        name: values.name || t('library.activity.workouts.NONAME'),
      }),
    }),
    resume: ({ place }) => openEditor({ ...editor, place }),
  })

/**
 * Offers drafts of library workouts. Collaborators can also continue drafts of workouts that wait for approval: if such
 * a workout was rejected, it is in no list, and the draft could not be opened otherwise.
 */
export const offerLibraryDraft = () =>
  offer(({ kind }) => kind === 'library' || (kind === 'approval' && needsApproval.value))
export const offerClientDraft = (clientId: string) =>
  offer(place => 'clientId' in place && place.clientId === clientId)
export const offerProgramDraft = (programId: string, putTask: Parameters<typeof openEditor>[0]['putTask']) =>
  offer(place => place.kind === 'program' && place.programId === programId, { putTask })
