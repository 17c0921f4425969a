import type { WorkoutContent } from '@/both/contract/workouts'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { draftsOf, offerDrafts, type FormDraft } from '@/kit/drafts'
import { openEditor, type WorkoutPlace } from '../openers'

export interface WorkoutValues extends WorkoutContent {
  /** What is planned for a client shall come into the library too. */
  alsoInLibrary: boolean
}

/** What is not saved yet survives a reload, and is offered again where it belongs. */
type WorkoutDraft = FormDraft<WorkoutPlace, WorkoutValues>

export const workoutDrafts = draftsOf<WorkoutDraft>('autoSaveWorkout-', {
  /** On a day of a program stands the same one, whatever it holds by now. */
  thingAt: place => ({ ...place, workout: undefined }),
  /** It used to be kept beside the values. */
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

/** What was sent back since stands in no list any more, where its author could go on with it. */
export const offerLibraryDraft = () =>
  offer(({ kind }) => kind === 'library' || (kind === 'approval' && needsApproval.value))
export const offerClientDraft = (clientId: string) =>
  offer(place => 'clientId' in place && place.clientId === clientId)
export const offerProgramDraft = (programId: string, putTask: Parameters<typeof openEditor>[0]['putTask']) =>
  offer(place => place.kind === 'program' && place.programId === programId, { putTask })
