/**
 * Drafts: unsaved input that is stored on this device, so that a reload or a crash does not lose it. When to use which
 * function:
 *
 * - Almost every form needs none of these functions. `useForm` stores its input in a draft by itself (`useFormDraft`),
 *   and restores the draft when the same component edits the same thing again.
 * - `useDraft` is for large editors, such as the program editor. Their drafts are also offered on other screens, for
 *   example in the library. The editor itself decides which draft it opens and when the draft is deleted. The form of
 *   the editor has the option `about` set to 'ownDrafts', so that `useForm` does not store a second draft.
 * - `useDraftEditor` is `useDraft` for an editor that stays mounted and opens one document after another.
 *
 * `useOpenDraft` opens the draft for a page that contains an editor with `useDraft`. `offerDrafts` asks the user
 * whether to continue an unfinished draft, which is stored, but open in no window.
 *
 * All drafts are stored by `draftsOf`. Drafts of `useFormDraft` and `useDraft` have the same fields (see `FormDraft`):
 * `place` identifies what the user edits, `start` contains the values before the edit, and `values` the edited values.
 */
export { draftsOf, type Drafts, type OpenDraft } from './drafts'
export { offerDrafts } from './offerDrafts'
export { default as UnsavedNotice } from './UnsavedNotice.vue'
export { useDraft, type FormDraft } from './useDraft'
export { useDraftEditor } from './useDraftEditor'
export { useOpenDraft } from './useOpenDraft'
