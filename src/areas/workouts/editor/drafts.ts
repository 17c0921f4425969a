import type { WorkoutContent } from '@/both/contract/workouts'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { draftsOf, offerDrafts, type FormDraft } from '@/kit/drafts'
import { openEditor, type WorkoutPlace } from '../openers'

export interface WorkoutValues extends WorkoutContent {
  /** Also saves a client's planned workout in the library. */
  alsoInLibrary: boolean
}

/** Unsaved workouts. They survive a reload, and the screen to which a draft belongs offers to continue it. */
type WorkoutDraft = FormDraft<WorkoutPlace, WorkoutValues>

export const workoutDrafts = draftsOf<WorkoutDraft>('autoSaveWorkout-', {
  /** For a program, a draft belongs to the task on the day, even if the task's workout has changed in the meantime. */
  thingAt: place => ({ ...place, workout: undefined }),
  /** Older drafts stored `alsoInLibrary` next to `values`, not inside. */
  today: ({ start, values, ...draft }: WorkoutDraft & { alsoInLibrary?: boolean }) => ({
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
    goOn: ({ place }) => openEditor({ ...editor, place }),
  })

/**
 * Collaborators also see their drafts of workouts that waited for approval: a rejected workout is in no list, so they
 * could not open it there.
 */
export const offerLibraryDraft = () =>
  offer(({ kind }) => kind === 'library' || (kind === 'approval' && needsApproval.value))
export const offerClientDraft = (clientId: string) =>
  offer(place => 'clientId' in place && place.clientId === clientId)
export const offerProgramDraft = (programId: string, putTask: Parameters<typeof openEditor>[0]['putTask']) =>
  offer(place => place.kind === 'program' && place.programId === programId, { putTask })
