import { ref } from 'vue'
import { mergeEdit } from '@/both/edits'
import { copy } from '@/both/frozen'
import type { Draft, Writing } from './drafts'
import { useAutosave } from './useAutosave'

interface Edit<Values> {
  /** What it began with: by that, the server knows what others have changed since. */
  readonly start: Values
  readonly values: Values
}
/** What somebody has made of something in a form, and not saved yet. */
export interface FormDraft<Place, Values> extends Draft, Edit<Values> {
  readonly place: Place
}

/** As `useForm` gives it. */
export interface DraftedForm<Values> extends Edit<Values> {
  readonly dirty: boolean
  readonly goesOn: boolean
  fill(): void
  resume(left: Edit<Values>): void
  mayClose(): boolean | Promise<boolean>
}

/** Shows what others have changed since; for what both have changed, it still knows its own beginning. */
export const onTopOf = <Values extends object>(
  stored: Values,
  { start, values }: Edit<object>,
): Edit<Values> => ({
  start: mergeEdit(stored, values, start, ({ mine }) => mine),
  values: mergeEdit(stored, start, values, ({ mine }) => mine),
})

export interface DraftSteps<Place, Values> {
  place: () => Place | undefined
  /** What is on show, where the form alone does not tell. */
  onShow?: (values: Values) => Values
  /** Whoever approves something says with it that the newest version was read. */
  showsNewest?: () => boolean
  /** To be told whenever the form was filled. */
  filled?: () => void
}

/** Keeps on this device what is changed in a form, and goes on with what was left unfinished. */
export const useDraft = <Place, Values extends object>(
  form: DraftedForm<Values>,
  { place, onShow = values => values, showsNewest, filled }: DraftSteps<Place, Values>,
) => {
  let writing: Writing<FormDraft<Place, Values>> | undefined
  const isResumed = ref(false)
  const keep = () =>
    writing?.keep(
      form.dirty
        ? { place: place()!, start: copy(form.start), values: copy(onShow(form.values)) }
        : undefined,
    )
  useAutosave(() => onShow(form.values), keep)

  const stop = (how: 'end' | 'leave') => {
    // Should the save that still waits fail after all, the draft is there; the server's word ends it otherwise.
    if (form.goesOn) writing?.leave()
    else writing?.[how]()
    writing = undefined
    isResumed.value = false
  }
  /** Shows what is stored, without what was not saved. */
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
    /** Asks before input is lost, and tells whether the editor may be left. */
    async giveUp() {
      const isGivenUp = await form.mayClose()
      if (isGivenUp) stop('end')
      return isGivenUp
    },
    /** Calls the server for the draft, as it is now. */
    sender() {
      keep()
      return writing!.call
    },
    /** It is saved, or given up. */
    end: () => stop('end'),
    /** Leaves it for another time. */
    leave: () => stop('leave'),
  }
}
