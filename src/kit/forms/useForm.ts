import {
  computed,
  getCurrentScope,
  onScopeDispose,
  reactive,
  ref,
  shallowRef,
  toRaw,
  watchEffect,
  type Ref,
} from 'vue'
import { isSame } from '@/both/edits'
import { copy } from '@/both/frozen'
import { Refused } from '@/core/connection/errors'
import { t } from '@/i18n'
import { confirm } from '../messages/questions'
import { reasonOf, showRefusal } from '../messages/refusal'
import { useFaults } from './faults'
import { showFirstError } from './firstError'
import { saveJoined } from './meanwhile'
import { useShownFields } from './shownFields'
import { holdPage, useSending } from './useSending'

type Errors<Values> = Partial<Record<keyof Values, string | false>>

/** What somebody has made of something stored. By its start, the server knows what others have changed meanwhile. */
export interface Edit<Values> {
  readonly start: Values
  /** For methods that take single fields. */
  readonly changes: Partial<Values>
  /** For methods that take the whole. */
  readonly edited: Values
}
type Making<Values, Result> = (values: Values) => Promise<Result> | Result
type Changing<Values, Result> = (edit: Edit<Values>) => Promise<Result> | Result

/** What is stored is only ever changed as an edit: what is sent whole, without its start, undoes the work of others. */
type Saving<Values, Result> =
  | { /** Makes something new. */ save: Making<Values, Result>; change?: undefined; isStored?: undefined }
  | {
      /** Changes what is stored. */ change: Changing<Values, Result>
      save?: undefined
      isStored?: undefined
    }
  | { save: Making<Values, Result>; change: Changing<Values, Result>; isStored: () => boolean }

export type FormSteps<Values, Result> = Saving<Values, Result> & {
  /** Gives the text to show at each field that is not right. */
  validate?: (values: Values) => Errors<Values>
  /** What to do and to say once the server has agreed. */
  saved?: (result: Result, values: Values) => unknown
  /** The field that a refusal speaks of, by its code: there the reason stands until the field is changed. */
  refusals?: { [code: string]: keyof Values }
  /** Instead of a toast with the reason. */
  failed?: (error: unknown) => void
}

const changesOf = <Values extends object>(start: Values, values: Values) => {
  const fields = Object.keys({ ...start, ...values }) as (keyof Values)[]
  const changed = fields.filter(field => !isSame(start[field], values[field]))
  return Object.fromEntries(changed.map(field => [field, values[field]])) as Partial<Values>
}

const keepPageWhile = (isNeeded: () => boolean) =>
  watchEffect(onCleanup => void (isNeeded() && onCleanup(holdPage())))

/** What people know it by, where it has a name. */
const nameIn = (values: object) => {
  const { name, title } = values as { name?: unknown; title?: unknown }
  return [name, title].find(text => typeof text === 'string')
}

/**
 * What a form holds, apart from the page: a redraw or a refreshed document never changes what is being typed.
 * A dialog fills it once per opening: `@opening="form.fill()"`, and asks before input is lost:
 * `:before-close="form.mayClose"`. To edit a document, let `initialValues` read it: when the server says that
 * somebody else has changed the same meanwhile, the form reads it again and asks whose value stays.
 */
export const useForm = <Values extends object, Result>(
  initialValues: () => Values,
  { validate, saved, refusals = {}, failed = showRefusal, ...saving }: FormSteps<Values, Result>,
) => {
  const start = shallowRef(copy(initialValues()))
  const values = ref(copy(start.value)) as Ref<Values>
  /** What somebody wanted to send when it was not right yet. */
  const tried = shallowRef<{ values: Values; errors: Errors<Values> }>()
  /** Not known when the form was filled with other values than the initial ones. */
  let readStored: (() => Values) | undefined = initialValues

  /** It was left while a save waits for a line. */
  const goesOn = ref(false)

  const fill = (filling?: Values) => {
    // Filled anew, the form holds something else.
    if (sending.busy.value) sending.leave(nameIn(values.value))
    goesOn.value = false
    readStored = filling ? undefined : initialValues
    start.value = copy(filling ?? initialValues())
    values.value = copy(start.value)
    tried.value = undefined
  }
  /** Goes on with what was left unfinished. It keeps its own beginning, by which the server knows what others did. */
  const resume = (left: { start: Values; values: Values }) => {
    fill()
    start.value = copy(left.start)
    values.value = copy(left.values)
  }

  const refused = shallowRef<{ field: keyof Values; value: unknown; reason: string }>()
  const found = computed((): Errors<Values> => {
    const errors: Errors<Values> = validate?.(values.value) ?? {}
    if (!refused.value) return errors
    const { field, value, reason } = refused.value
    return { ...errors, [field]: errors[field] || (isSame(values.value[field], value) && reason) }
  })
  const hasFaults = useFaults()
  const isValid = computed(() => !hasFaults() && !Object.values(found.value).some(Boolean))
  /** A field that came up since then is not wrong before somebody has got to it. */
  const errors = computed((): Errors<Values> => {
    const { value: before } = tried
    if (!before) return {}
    const isDue = (field: keyof Values) =>
      !!before.errors[field] ||
      refused.value?.field === field ||
      !isSame(values.value[field], before.values[field])
    const due = Object.entries(found.value).filter(([field]) => isDue(field as keyof Values))
    return Object.fromEntries(due) as Errors<Values>
  })
  const dirty = computed(() => !isSame(values.value, start.value))
  keepPageWhile(() => dirty.value)

  const edit = {
    start: () => start.value,
    values: () => values.value,
    fields: useShownFields(),
    stored: () => readStored && copy(readStored()),
    goOn(stored: Values, joined: Values) {
      start.value = stored
      values.value = copy(joined)
    },
  }
  const send = async (isLeft: () => boolean) => {
    const edited = copy(values.value)
    const { save, change, isStored = () => !save } = saving
    const result = isStored()
      ? await change!({ start: start.value, changes: changesOf(start.value, edited), edited })
      : await save!(edited)
    if (!isLeft()) start.value = edited
    return result
  }
  const sending = useSending(
    isLeft =>
      saveJoined({ ...edit, stored: () => (isLeft() ? undefined : edit.stored()) }, () => send(isLeft)),
    error => {
      const field = error instanceof Refused && refusals[error.code]
      if (!field) return failed(error)
      refused.value = { field, value: copy(values.value)[field], reason: reasonOf(error) }
      void showFirstError()
    },
  )

  /** Tells whether it was saved. */
  const submit = async () => {
    tried.value = { values: copy(values.value), errors: found.value }
    if (!isValid.value) {
      await showFirstError()
      return false
    }
    const sent = await sending.run()
    if (!sent) return false
    tried.value = undefined
    await saved?.(sent.result, toRaw(values.value))
    return true
  }

  const askToDiscard = async () => {
    const answer = await confirm({
      title: t('kit.form.DISCARDTITLE'),
      text: t('kit.form.DISCARDTEXT'),
      confirmLabel: t('kit.form.DISCARD'),
      backLabel: t('kit.form.STAY'),
    })
    if (answer !== 'confirmed') return false
    start.value = copy(values.value)
    return true
  }

  /** Nobody has to wait for a line. */
  const leaveWaiting = () => {
    const isLeft = sending.leaveWaiting(nameIn(values.value))
    if (isLeft) start.value = copy(values.value)
    if (isLeft) goesOn.value = true
    return isLeft
  }
  if (getCurrentScope()) onScopeDispose(leaveWaiting)

  /** Until the server has answered, nobody knows whether the input is still needed. */
  const mayClose = () =>
    sending.busy.value ? leaveWaiting() : !(dirty.value || hasFaults()) || askToDiscard()

  return reactive({
    values,
    start,
    errors,
    isValid,
    dirty,
    busy: sending.busy,
    failure: sending.error,
    goesOn,
    fill,
    resume,
    submit,
    mayClose,
  })
}
