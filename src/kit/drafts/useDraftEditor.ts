import { ref, watch, type Ref } from 'vue'
import type { Drafts, OpenDraft } from './drafts'
import { useDraft, type DraftedForm, type DraftOptions, type FormDraft } from './useDraft'

interface EditorOptions<Place, Values> extends DraftOptions<Place, Values> {
  drafts: Drafts<FormDraft<Place, Values>>
  stored: { ready: Ref<boolean>; isGone: Ref<boolean> }
  /** Returns whether a draft can be saved as a new document if the document that the user was editing was deleted. */
  canBeNew: (place: Place) => boolean
}

/**
 * Like `useDraft`, for an editor that stays mounted and opens one document after another. `begin` looks for an
 * unfinished draft, waits until the stored document is loaded, and then fills the form. `phase` tells what to show:
 * "gone" means that the document was deleted.
 */
export const useDraftEditor = <Place, Values extends object>(
  form: DraftedForm<Values>,
  { drafts, stored, canBeNew, ...steps }: EditorOptions<Place, Values>,
) => {
  const { begin: beginDraft, end: finish, ...draft } = useDraft(form, steps)
  const phase = ref<'loading' | 'gone' | 'open' | 'ended'>('ended')
  let openDraft: OpenDraft<FormDraft<Place, Values>> | undefined

  const openWhenReady = () => {
    if (phase.value !== 'loading' || !openDraft || !stored.ready.value) return
    const isLost = stored.isGone.value && !(openDraft.left && canBeNew(steps.place()!))
    phase.value = isLost ? 'gone' : 'open'
    if (!isLost) beginDraft(openDraft)
  }
  // `ready` alone is not enough: if the next document is already loaded, `ready` may be false and true again before the
  // watcher runs.
  watch(() => phase.value === 'loading' && stored.ready.value, openWhenReady)

  return {
    ...draft,
    phase,
    async begin() {
      phase.value = 'loading'
      const wanted = steps.place()!
      const opened = await drafts.open(wanted)
      if (phase.value !== 'loading' || steps.place() !== wanted) return opened.leave()
      openDraft = opened
      openWhenReady()
    },
    /** Deletes the draft. Call this when the editor has closed, whether its changes were saved or discarded. */
    end() {
      if (phase.value === 'open') finish()
      else openDraft?.leave()
      openDraft = undefined
      phase.value = 'ended'
    },
  }
}
