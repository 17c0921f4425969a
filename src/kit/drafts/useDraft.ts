import { ref } from 'vue'
import { mergeEdit } from '@/both/edits'
import { copy } from '@/both/frozen'
import type { Draft, OpenDraft } from './drafts'
import { useAutosave } from './useAutosave'

export interface DraftValues<Values> {
  /** The values before the edit. The server compares them with the stored values, to find changes of other users. */
  readonly start: Values
  readonly values: Values
}
/** The unsaved changes of a form. `place` identifies what the user edits. */
export interface FormDraft<Place, Values> extends Draft, DraftValues<Values> {
  readonly place: Place
}

/** The properties of a form (see `useForm`) that drafts need. */
export interface DraftedForm<Values> extends DraftValues<Values> {
  readonly dirty: boolean
  readonly isSavedLater: boolean
  fill(): void
  resume(left: DraftValues<Values>): void
  mayClose(): boolean | Promise<boolean>
}

/**
 * Applies the user's changes to the newest stored values. For fields that the user has changed, `start` keeps the old
 * value, so that a conflict with the changes of others is still detected.
 */
export const mergeDraft = <Values extends object>(
  stored: Values,
  { start, values }: DraftValues<object>,
): DraftValues<Values> => ({
  start: mergeEdit(stored, values, start, ({ mine }) => mine),
  values: mergeEdit(stored, start, values, ({ mine }) => mine),
})

export interface DraftOptions<Place, Values> {
  place: () => Place | undefined
  /** Returns all values that the user sees. Only needed if `form.values` does not contain all of them. */
  visibleValues?: (values: Values) => Values
  /**
   * Whether to apply the changes of a restored draft to the newest stored values. True where the user approves a
   * document, because an approval is for the newest version.
   */
  showsNewest?: () => boolean
  /** Called each time the form has been filled. */
  filled?: () => void
}

/**
 * Stores the unsaved changes of an editor's form in a draft that the editor opens itself. `begin` receives the draft
 * that `Drafts.open` has returned, and fills the form with the values of the draft, or else with the stored values.
 * Most forms do not need this function (see `index.ts`).
 */
export const useDraft = <Place, Values extends object>(
  form: DraftedForm<Values>,
  { place, visibleValues = values => values, showsNewest, filled }: DraftOptions<Place, Values>,
) => {
  let openDraft: OpenDraft<FormDraft<Place, Values>> | undefined
  const isResumed = ref(false)
  const store = () =>
    openDraft?.store(
      form.dirty
        ? { place: place()!, start: copy(form.start), values: copy(visibleValues(form.values)) }
        : undefined,
    )
  useAutosave(() => visibleValues(form.values), store)

  const stop = (how: 'end' | 'leave') => {
    // A save may still be waiting for the connection. If the save fails, the draft is needed. If the save succeeds, the
    // draft is deleted the next time that drafts are looked up.
    if (form.isSavedLater) openDraft?.leave()
    else openDraft?.[how]()
    openDraft = undefined
    isResumed.value = false
  }
  /** Fills the form with the stored values again. Unsaved changes are lost without a question. */
  const refill = () => {
    form.fill()
    isResumed.value = false
    filled?.()
  }
  return {
    isResumed,
    refill,
    begin(draft: NonNullable<typeof openDraft>) {
      const { left } = draft
      openDraft = draft
      form.fill()
      if (left) form.resume(showsNewest?.() ? mergeDraft(form.start, left) : left)
      isResumed.value = !!left
      filled?.()
    },
    async restart() {
      if (await form.mayClose()) refill()
    },
    /** Asks before unsaved changes are lost, and then deletes the draft. Returns whether the editor may be closed. */
    async discard() {
      const isDiscarded = await form.mayClose()
      if (isDiscarded) stop('end')
      return isDiscarded
    },
    /** Stores the current values, and returns the function that sends them to the server (see `OpenDraft.call`). */
    sender() {
      store()
      return openDraft!.call
    },
    /** Deletes the draft, because it was saved or discarded. */
    end: () => stop('end'),
    /** Closes the draft without deleting it, so that the user can continue later. */
    leave: () => stop('leave'),
  }
}
