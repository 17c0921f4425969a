import type { WorkoutContent } from '@/both/contract/workouts'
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
   * Ignores the workout, so that the draft for a task of a program is found even if the workout of this task has
   * changed.
   */
  identify: place => ({ ...place, workout: undefined }),
  /** Converts drafts of earlier versions of the application, which stored `alsoInLibrary` next to `values`. */
  migrate: ({ start, values, ...draft }: WorkoutDraft & { alsoInLibrary?: boolean }) => ({
    ...draft,
    start: { ...start, alsoInLibrary: false },
    values: { ...values, alsoInLibrary: values.alsoInLibrary ?? !!draft.alsoInLibrary },
  }),
})

const offer = (
  isWanted: (place: WorkoutPlace) => boolean,
  editor: Omit<Parameters<typeof openEditor>[0], 'place'> = {},
) =>
  offerDrafts(workoutDrafts, {
    isWanted,
    textsOf: ({ values }) => ({
      title: t('library.activity.workouts.NOTSAVE'),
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
