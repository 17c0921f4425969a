import type { WorkoutContent } from '@/both/contract/workouts'
import { isSame } from '@/both/edits'
import { sessionKeys } from '@/core/session'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import { openEditor, type WorkoutPlace } from '../openers'

/** What is not saved yet survives a reload, and is offered again where it belongs. */
export interface WorkoutDraft {
  readonly place: WorkoutPlace
  /** What the edit began with. */
  readonly start: WorkoutContent
  readonly values: WorkoutContent
  /** What is planned for a client shall come into the library too. */
  readonly alsoInLibrary: boolean
}

const drafts = sessionKeys<WorkoutDraft>('autoSaveWorkout-', { keep: 'account' })

/** The library has one draft, and so has each client and each program. */
const draftAt = (place: WorkoutPlace) => {
  if (place.kind === 'program') return drafts(`program-${place.programId}`)
  return drafts('clientId' in place ? `client-${place.clientId}` : place.kind)
}

/** The same event, program day or workout of the library. */
const isSamePlace = (one: WorkoutPlace, other: WorkoutPlace) => {
  const [own, others] = [one, other].map(place => ({ ...place, workout: undefined }))
  return isSame(own, others)
}

export const draftOf = (place: WorkoutPlace) => {
  const draft = draftAt(place).value
  return draft && isSamePlace(draft.place, place) ? draft : undefined
}
export const keepDraft = (draft: WorkoutDraft) => draftAt(draft.place).set(draft)
export const forgetDraft = (place: WorkoutPlace) => void (draftOf(place) && draftAt(place).clear())

/** Asks whether to go on with it; closing the question leaves it for the next time. */
const offer = async (key: string, editor: Omit<Parameters<typeof openEditor>[0], 'place'> = {}) => {
  const draft = drafts(key).value
  if (!draft) return
  const answer = await confirm({
    icon: 'info',
    harmless: true,
    title: t('library.activity.workouts.NOTSAVE'),
    text: t('library.activity.workouts.CONTINUE', {
      name: draft.values.name || t('library.activity.workouts.NONAME'),
    }),
    cancelLabel: t('kit.form.DISCARD'),
    confirmLabel: t('profileprof.complete.CONTINUE'),
  })
  if (answer === 'confirmed') openEditor({ ...editor, place: draft.place })
  if (answer === 'refused') drafts(key).clear()
}

export const offerLibraryDraft = () => offer('library')
export const offerClientDraft = (clientId: string) => offer(`client-${clientId}`)
export const offerProgramDraft = (programId: string, putTask: Parameters<typeof openEditor>[0]['putTask']) =>
  offer(`program-${programId}`, { putTask })
