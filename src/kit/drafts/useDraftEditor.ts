import { ref, watch, type Ref } from 'vue'
import type { Drafts, Writing } from './drafts'
import { useDraft, type DraftedForm, type DraftSteps, type FormDraft } from './useDraft'

interface Steps<Place, Values> extends DraftSteps<Place, Values> {
  drafts: Drafts<FormDraft<Place, Values>>
  stored: { ready: Ref<boolean>; isGone: Ref<boolean> }
  /** Whether a draft can be saved as something new where what it began with is gone. */
  canBeNew: (place: Place) => boolean
}

/** For an editor that opens one thing after another, once it is known what is stored there and what was left unfinished. */
export const useDraftEditor = <Place, Values extends object>(
  form: DraftedForm<Values>,
  { drafts, stored, canBeNew, ...steps }: Steps<Place, Values>,
) => {
  const { begin: goOn, end: finish, ...draft } = useDraft(form, steps)
  const phase = ref<'loading' | 'gone' | 'open' | 'ended'>('ended')
  let found: Writing<FormDraft<Place, Values>> | undefined

  const openWhenReady = () => {
    if (phase.value !== 'loading' || !found || !stored.ready.value) return
    const isLost = stored.isGone.value && !(found.left && canBeNew(steps.place()!))
    phase.value = isLost ? 'gone' : 'open'
    if (!isLost) goOn(found)
  }
  // Not `ready` alone: what another place has loaded already may be ready again before anybody saw it change.
  watch(() => phase.value === 'loading' && stored.ready.value, openWhenReady)

  return {
    ...draft,
    phase,
    async begin() {
      phase.value = 'loading'
      const wanted = steps.place()!
      const opened = await drafts.open(wanted)
      if (phase.value !== 'loading' || steps.place() !== wanted) return opened.leave()
      found = opened
      openWhenReady()
    },
    /** Closed, with or without a result: nothing is left to go on with. */
    end() {
      if (phase.value === 'open') finish()
      else found?.leave()
      found = undefined
      phase.value = 'ended'
    },
  }
}
