import { computed, getCurrentScope, onScopeDispose, reactive, ref, shallowRef, toRaw, type Ref } from 'vue'
import { isSame } from '@/both/edits'
import { copy } from '@/both/frozen'
import { accounts } from '@/core/connection'
import { Refused } from '@/core/connection/errors'
import type { SessionKey } from '@/core/session'
import { reasonOf, showRefusal } from '../messages/refusal'
import { toast } from '../messages/toasts'
import { useFaults } from './faults'
import { showFirstError } from './firstError'
import { isGivenUp } from './givingUp'
import { holdPageWhile } from './holdPage'
import { askBeforeLeaving } from './leaving'
import { saveJoined } from './meanwhile'
import { useShownFields } from './shownFields'
import { letGo } from './stillThere'
import { inWordsOf } from './tooLong'
import { useKeptInput } from './useKeptInput'
import { useSending } from './useSending'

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

/**
 * What is typed stays on this device until it is saved or given up, and comes back in the form for the same thing alone,
 * on whichever page that stands: tells its id, or for something new, whom or what it is for, and what it is a copy of. Of
 * "own" things, such as a setting, each component has only one. Where a component has several forms, those that are not
 * asked for say false.
 */
type About = (() => string | undefined | false) | 'own'
/** Not kept by the form: it holds a secret, or its editor has drafts of its own, and asks by itself before it is left. */
type Unkept = 'secret' | 'ownDrafts'

/** What is stored is only ever changed as an edit: what is sent whole, without its start, undoes the work of others. */
type Saving<Values, Result> =
  | {
      /** Makes something new. */ save: Making<Values, Result>
      change?: undefined
      isStored?: undefined
      about: About | Unkept | 'new'
    }
  | {
      /** Changes what is stored. */ change: Changing<Values, Result>
      save?: undefined
      isStored?: undefined
      about: About | Unkept
    }
  | {
      save: Making<Values, Result>
      change: Changing<Values, Result>
      isStored: () => boolean
      about: About | Unkept
    }

export type FormSteps<Values, Result> = Saving<Values, Result> & {
  /** Gives the text to show at each field that is not right. */
  validate?: (values: Values) => Errors<Values>
  /** What to do and to say once the server has agreed. */
  saved?: (result: Result, values: Values) => unknown
  /** The field that a refusal speaks of, by its code: there the reason stands until the field is changed. */
  refusals?: { [code: string]: keyof Values }
  /** Instead of a toast with the reason. */
  failed?: (error: unknown) => void
  /** Where an earlier version has kept what was typed. */
  keptBefore?: () => SessionKey<Values>
}

const changesOf = <Values extends object>(start: Values, values: Values) => {
  const fields = Object.keys({ ...start, ...values }) as (keyof Values)[]
  const changed = fields.filter(field => !isSame(start[field], values[field]))
  return Object.fromEntries(changed.map(field => [field, values[field]])) as Partial<Values>
}

/** What people know it by, where it has a name. */
const nameIn = (values: object) => {
  const { name, title } = values as { name?: unknown; title?: unknown }
  return [name, title].find(text => typeof text === 'string')
}

/**
 * What a form holds, apart from the page: a redraw or a refreshed document never changes what is being typed.
 * A dialog fills it once per opening: `@opening="form.fill()"`, and asks before input is lost:
 * `:before-close="form.mayClose"`; leaving the page asks by itself. To edit a document, let `initialValues` read it, and
 * nothing else: when the server says that somebody else has changed the same meanwhile, the form reads it again and asks
 * whose value stays. What is only suggested is given to `fill`.
 */
export const useForm = <Values extends object, Result>(
  initialValues: () => Values,
  {
    validate,
    saved,
    refusals = {},
    failed = showRefusal,
    about,
    keptBefore,
    ...saving
  }: FormSteps<Values, Result>,
) => {
  const { isStored = () => !saving.save } = saving
  const start = shallowRef(copy(initialValues())) as Ref<Values>
  /** What stood there before anything was typed: what is stored, and what is suggested. */
  const untouched = shallowRef(start.value) as Ref<Values>
  const values = ref(copy(start.value)) as Ref<Values>
  /** What somebody wanted to send when it was not right yet. */
  const tried = shallowRef<{ values: Values; errors: Errors<Values> }>()
  /** It was left while a save waits for a line. */
  const goesOn = ref(false)

  /** How often it was filled. */
  const fillings = ref(1)
  const begin = (stored: Values, shown: Values, typed = shown) => {
    // Filled anew, the form holds something else.
    if (sending.busy.value) void sending.leave(nameIn(values.value))?.then(kept?.handOver())
    goesOn.value = false
    start.value = copy(stored)
    untouched.value = copy(shown)
    values.value = copy(typed)
    tried.value = undefined
  }
  /** `suggested` stands there instead of what is stored: nobody has typed it yet, and the server learns of it as new. */
  const fill = (suggested?: Values) => {
    const stored = initialValues()
    begin(stored, suggested ?? stored)
    suggestion = suggested && copy(suggested)
    fillings.value++
  }
  let suggestion: Values | undefined
  /** Goes on with what was left unfinished. It keeps its own beginning, by which the server knows what others did. */
  const resume = (left: { start: Values; values: Values }) => begin(left.start, left.start, left.values)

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
  const dirty = computed(() => !isSame(values.value, untouched.value))
  holdPageWhile(() => dirty.value)

  const edit = {
    start: () => start.value,
    values: () => values.value,
    fields: useShownFields(),
    stored: () => copy(initialValues()),
    goOn(stored: Values, joined: Values) {
      start.value = untouched.value = stored
      values.value = copy(joined)
    },
  }
  const send = async (isLeft: () => boolean) => {
    const edited = copy(values.value)
    const { save, change } = saving
    const sendNow = () =>
      isStored()
        ? change!({ start: start.value, changes: changesOf(start.value, edited), edited })
        : save!(edited)
    const result = await (kept ? kept.carryBy(sendNow) : sendNow())
    if (!isLeft()) start.value = untouched.value = edited
    return result
  }
  const sending = useSending(
    isLeft =>
      saveJoined({ ...edit, stored: () => (isLeft() ? undefined : edit.stored()) }, () => send(isLeft)),
    async refusal => {
      const error = inWordsOf(edit.fields(), refusal)
      letGo(values.value, error)
      const field = error instanceof Refused && refusals[error.code]
      if (!field) return failed(error)
      refused.value = { field, value: copy(values.value)[field], reason: reasonOf(error) }
      // The field may not be on show.
      if (!(await showFirstError())) showRefusal(error)
    },
  )

  /** Tells whether it was saved. */
  const submit = async () => {
    tried.value = { values: copy(values.value), errors: found.value }
    if (!isValid.value) {
      const reason = Object.values(found.value).find(text => !!text)
      if (!(await showFirstError()) && reason) toast(String(reason), { kind: 'error' })
      return false
    }
    const sent = await sending.run()
    if (!sent) return false
    tried.value = undefined
    await saved?.(sent.result, toRaw(values.value))
    return true
  }

  const askToDiscard = async () => {
    if (!(await isGivenUp())) return false
    untouched.value = copy(values.value)
    return true
  }

  /** Nobody has to wait for a line. */
  const leaveWaiting = () => {
    const answer = sending.leaveWaiting(nameIn(values.value))
    if (!answer) return false
    void answer.then(kept?.handOver())
    untouched.value = copy(values.value)
    return (goesOn.value = true)
  }
  if (getCurrentScope()) onScopeDispose(leaveWaiting)

  /** Until the server has answered, nobody knows whether the input is still needed. */
  const mayClose = () =>
    sending.busy.value ? leaveWaiting() : !(dirty.value || hasFaults()) || askToDiscard()

  const restart = async () => {
    if (await mayClose()) fill(suggestion)
  }
  const aboutIt = typeof about === 'function' ? about : () => about
  const kept =
    about !== 'secret' && about !== 'ownDrafts' && getCurrentScope()
      ? useKeptInput({
          ...{ start, values, dirty, fillings, isStored, about: aboutIt, keptBefore },
          ...{ resume, restart, mayClose },
        })
      : undefined
  // Visitors come and go.
  if (about !== 'ownDrafts' && accounts.userId.value) askBeforeLeaving(mayClose)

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
    /** For what goes by the outbox: there it is found again, should it not be sent after all. */
    wayBack: (typed: Values, name: string) => kept?.wayBack(typed, name),
  })
}
