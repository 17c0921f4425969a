import { computed, getCurrentScope, onScopeDispose, reactive, ref, shallowRef, toRaw, type Ref } from 'vue'
import { isSame } from '@/both/edits'
import { copy } from '@/both/frozen'
import { accounts } from '@/core/connection'
import { Refused } from '@/core/connection/errors'
import type { SessionKey } from '@/core/session'
import { showError } from '../messages/showError'
import { confirmDiscard } from './confirmDiscard'
import { warnBeforeUnloadWhile } from './warnBeforeUnload'
import { askBeforeLeaving } from './leaveQuestions'
import { saveMerged } from './saveMerged'
import { useShownFields } from './shownFields'
import { removeMissingPeople } from './missingPeople'
import { nameTooLongField } from './nameTooLongField'
import { useFormDraft } from './useFormDraft'
import { useFormErrors, type Errors } from './useFormErrors'
import { useSending } from './useSending'

/**
 * A change of stored values. `start` contains the values before the edit. The server compares them with what is stored
 * now, to detect changes of other users.
 */
export interface Edit<Values> {
  readonly start: Values
  /** The changed fields only. */
  readonly changes: Partial<Values>
  /** All fields. */
  readonly edited: Values
}
type Save<Values, Result> = (values: Values) => Promise<Result> | Result
type Change<Values, Result> = (edit: Edit<Values>) => Promise<Result> | Result

/**
 * Identifies what the form edits. Unsaved input is stored on this device as a draft, and restored when the same
 * component edits the same thing again (see `useFormDraft`). A function returns:
 *
 * - for something stored, its id
 * - for something new, the ids of the documents that it belongs to or was copied from
 * - false while the component shows another of its forms
 *
 * 'own': the component always edits the same thing, such as a setting.
 */
type About = (() => string | undefined | false) | 'own'
/**
 * The reason why `useForm` stores no draft of a form. 'secret': the form contains a secret, such as a password.
 * 'ownDrafts': the editor around the form stores the drafts and asks before the user leaves (see `../drafts`).
 */
type NoDraft = 'secret' | 'ownDrafts'

/**
 * `save` creates something new, and `change` edits something stored. `change` receives the values before the edit, too,
 * because without them, the edit would overwrite what other users have changed. A form that can do both needs
 * `isStored`.
 */
type Saving<Values, Result> =
  | {
      save: Save<Values, Result>
      change?: undefined
      isStored?: undefined
      about: About | NoDraft | 'new'
    }
  | {
      change: Change<Values, Result>
      save?: undefined
      isStored?: undefined
      about: About | NoDraft
    }
  | {
      save: Save<Values, Result>
      change: Change<Values, Result>
      isStored: () => boolean
      about: About | NoDraft
    }

export type FormOptions<Values, Result> = Saving<Values, Result> & {
  /** Returns the error text of each invalid field. */
  validate?: (values: Values) => Errors<Values>
  /** Called after the server has saved the form, for example to close a dialog. */
  saved?: (result: Result, values: Values) => unknown
  /** For error codes of the server: the field that shows the error, until the user changes the value. */
  refusals?: { [code: string]: keyof Values }
  /** Called with an error for which `refusals` names no field. Default: shows a toast. */
  failed?: (error: unknown) => void
  /** The `sessionKey` in which an older version of the application has stored a draft of this form. */
  olderDraftKey?: () => SessionKey<Values>
}

const changesOf = <Values extends object>(start: Values, values: Values) => {
  const fields = Object.keys({ ...start, ...values }) as (keyof Values)[]
  const changed = fields.filter(field => !isSame(start[field], values[field]))
  return Object.fromEntries(changed.map(field => [field, values[field]])) as Partial<Values>
}

const nameIn = (values: object) => {
  const { name, title } = values as { name?: unknown; title?: unknown }
  return [name, title].find(text => typeof text === 'string')
}

/**
 * The state of a form: its values, errors and unsaved changes, and how they are saved. The values are a copy: changes
 * from the server never replace what the user is typing. Unsaved input is stored on this device (see `About`).
 *
 * - Dialogs call `fill` each time they open (`@opening="form.fill()"`), and ask before unsaved input is lost
 *   (`:before-close="form.mayClose"`). On pages, the form asks by itself.
 * - `initialValues` returns the stored values and nothing else. If another user has changed them, the form reads them
 *   again, merges the changes of both users, and asks about conflicts. Pass suggested values to `fill`.
 */
export const useForm = <Values extends object, Result>(
  initialValues: () => Values,
  {
    validate,
    saved,
    refusals = {},
    failed = showError,
    about,
    olderDraftKey,
    ...saving
  }: FormOptions<Values, Result>,
) => {
  const { isStored = () => !saving.save } = saving
  const start = shallowRef(copy(initialValues())) as Ref<Values>
  /** The values before the user typed anything: the stored values, or the values suggested to `fill`. */
  const untouched = shallowRef(start.value) as Ref<Values>
  const values = ref(copy(start.value)) as Ref<Values>
  const dirty = computed(() => !isSame(values.value, untouched.value))
  warnBeforeUnloadWhile(() => dirty.value)
  const formErrors = useFormErrors(values, validate)

  const edit = {
    start: () => start.value,
    values: () => values.value,
    fields: useShownFields(),
    stored: () => copy(initialValues()),
    onMerged(stored: Values, merged: Values) {
      start.value = untouched.value = stored
      values.value = copy(merged)
    },
  }
  const send = async (isLeft: () => boolean) => {
    const edited = copy(values.value)
    const { save, change } = saving
    const sendNow = () =>
      isStored()
        ? change!({ start: start.value, changes: changesOf(start.value, edited), edited })
        : save!(edited)
    const result = await (formDraft ? formDraft.trackCalls(sendNow) : sendNow())
    if (!isLeft()) start.value = untouched.value = edited
    return result
  }
  const sending = useSending(
    isLeft =>
      saveMerged({ ...edit, stored: () => (isLeft() ? undefined : edit.stored()) }, () => send(isLeft)),
    refusal => {
      const error = nameTooLongField(edit.fields(), refusal)
      removeMissingPeople(values.value, error)
      const field = error instanceof Refused && refusals[error.code]
      return field ? formErrors.showServerError(field, error) : failed(error)
    },
  )

  /** Returns whether the form was saved. */
  const submit = async () => {
    formErrors.show()
    if (!formErrors.isValid.value) {
      await formErrors.focusFirst()
      return false
    }
    const sent = await sending.run()
    if (!sent) return false
    formErrors.hide()
    await saved?.(sent.result, toRaw(values.value))
    return true
  }

  /** Whether the user has left the form while offline. The form is then saved as soon as there is a connection. */
  const isSavedLater = ref(false)
  /** Lets the user leave while offline: the form is saved later. Returns false if no save waits for a connection. */
  const leaveWaiting = () => {
    const answer = sending.leaveWaiting(nameIn(values.value))
    if (!answer) return false
    void answer.then(formDraft?.detach())
    untouched.value = copy(values.value)
    return (isSavedLater.value = true)
  }
  if (getCurrentScope()) onScopeDispose(leaveWaiting)

  const askToDiscard = async () => {
    if (!(await confirmDiscard())) return false
    untouched.value = copy(values.value)
    return true
  }
  /**
   * Returns whether the user may leave the form. If there is unsaved input, asks the user first. While the form is
   * being saved, the user may only leave if the save waits for a connection.
   */
  const mayClose = () =>
    sending.busy.value ? leaveWaiting() : !(dirty.value || formErrors.hasInvalidInput()) || askToDiscard()

  /** How often the form was filled. `useFormDraft` looks for a draft after each time. */
  const fillCount = ref(1)
  const reset = (stored: Values, shown: Values, typed = shown) => {
    // A save that is still running belongs to the previous values. Its result must not change the new values.
    if (sending.busy.value) void sending.leave(nameIn(values.value))?.then(formDraft?.detach())
    isSavedLater.value = false
    start.value = copy(stored)
    untouched.value = copy(shown)
    values.value = copy(typed)
    formErrors.hide()
  }
  let suggestion: Values | undefined
  /**
   * Fills the form with the stored values, or with `suggested` instead. Suggested values are sent as changes, but the
   * user may leave the form without a question about them.
   */
  const fill = (suggested?: Values) => {
    const stored = initialValues()
    reset(stored, suggested ?? stored)
    suggestion = suggested && copy(suggested)
    fillCount.value++
  }
  /** Restores a draft: `start` contains the values before the edit, and `values` the edited values. */
  const resume = (left: { start: Values; values: Values }) => reset(left.start, left.start, left.values)
  const restart = async () => {
    if (await mayClose()) fill(suggestion)
  }

  const aboutNow = typeof about === 'function' ? about : () => about
  // Created last, because it needs the functions above. They use it only after the setup.
  const formDraft =
    about !== 'secret' && about !== 'ownDrafts' && getCurrentScope()
      ? useFormDraft({
          start,
          values,
          dirty,
          fillCount,
          hasInvalidInput: formErrors.hasInvalidInput,
          isStored,
          about: aboutNow,
          olderDraftKey,
          resume,
          restart,
          mayClose,
        })
      : undefined
  // Visitors without an account may leave without a question.
  if (about !== 'ownDrafts' && accounts.userId.value) askBeforeLeaving(mayClose)

  return reactive({
    values,
    start,
    errors: formErrors.errors,
    isValid: formErrors.isValid,
    dirty,
    busy: sending.busy,
    failure: sending.error,
    isSavedLater,
    fill,
    resume,
    submit,
    mayClose,
    /**
     * For forms that are sent by the outbox: returns a draft of the values. If the server refuses them, the outbox
     * stores this draft, so that the form shows the values again. `name` is the form's name in messages.
     */
    createDraft: (typed: Values, name: string) => formDraft?.createDraft(typed, name),
  })
}
