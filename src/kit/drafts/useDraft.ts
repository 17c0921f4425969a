import { ref } from 'vue'
import { mergeEdit } from '@/both/edits'
import { copy } from '@/both/frozen'
import type { Draft, OpenDraft } from './drafts'
import { useAutosave } from './useAutosave'

interface Edit<Values> {
  /**
   * The values before the edit. The server compares them with what is stored to find what others have changed since.
   */
  readonly start: Values
  readonly values: Values
}
/** The unsaved changes of a form. */
export interface FormDraft<Place, Values> extends Draft, Edit<Values> {
  readonly place: Place
}

/** The members of a form from `useForm` that drafts need. */
export interface DraftedForm<Values> extends Edit<Values> {
  readonly dirty: boolean
  readonly goesOn: boolean
  fill(): void
  resume(left: Edit<Values>): void
  mayClose(): boolean | Promise<boolean>
}

/**
 * Applies the user's changes to the newest stored values. Fields that the user has changed keep their old `start`, so
 * that a conflict with the changes of others is still detected.
 */
export const onTopOf = <Values extends object>(
  stored: Values,
  { start, values }: Edit<object>,
): Edit<Values> => ({
  start: mergeEdit(stored, values, start, ({ mine }) => mine),
  values: mergeEdit(stored, start, values, ({ mine }) => mine),
})

export interface DraftSteps<Place, Values> {
  place: () => Place | undefined
  /** Returns the values as the user sees them, if `form.values` alone does not contain all of that. */
  onShow?: (values: Values) => Values
  /**
   * If true, an unfinished draft is shown on top of the newest stored values. Needed where the user approves something,
   * because the approval confirms that the newest version was read.
   */
  showsNewest?: () => boolean
  /** Called each time the form has been filled. */
  filled?: () => void
}

/**
 * Keeps the unsaved changes of a form on this device. `begin` fills the form and takes the draft from `Drafts.open`: if
 * it is an unfinished one, the form shows its values. For an editor that opens one document after another, use
 * `useDraftEditor`.
 */
export const useDraft = <Place, Values extends object>(
  form: DraftedForm<Values>,
  { place, onShow = values => values, showsNewest, filled }: DraftSteps<Place, Values>,
) => {
  let writing: OpenDraft<FormDraft<Place, Values>> | undefined
  const isResumed = ref(false)
  const keep = () =>
    writing?.keep(
      form.dirty
        ? { place: place()!, start: copy(form.start), values: copy(onShow(form.values)) }
        : undefined,
    )
  useAutosave(() => onShow(form.values), keep)

  const stop = (how: 'end' | 'leave') => {
    // A save may still be waiting for the connection. The draft is needed if it fails, and deleted later if it
    // succeeds.
    if (form.goesOn) writing?.leave()
    else writing?.[how]()
    writing = undefined
    isResumed.value = false
  }
  /** Shows what is stored, and discards unsaved changes without a question. */
  const refill = () => {
    form.fill()
    isResumed.value = false
    filled?.()
  }
  return {
    isResumed,
    refill,
    begin(found: NonNullable<typeof writing>) {
      const { left } = found
      writing = found
      form.fill()
      if (left) form.resume(showsNewest?.() ? onTopOf(form.start, left) : left)
      isResumed.value = !!left
      filled?.()
    },
    async restart() {
      if (await form.mayClose()) refill()
    },
    /** Asks before unsaved changes are lost. Returns whether the editor may be closed. */
    async giveUp() {
      const isGivenUp = await form.mayClose()
      if (isGivenUp) stop('end')
      return isGivenUp
    },
    /** Stores the current values, and returns the function that sends them to the server (see `OpenDraft.call`). */
    sender() {
      keep()
      return writing!.call
    },
    /** Deletes the draft, because it was saved or discarded. */
    end: () => stop('end'),
    /** Keeps the draft, so that the user can continue later. */
    leave: () => stop('leave'),
  }
}
