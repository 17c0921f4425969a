/**
 * Stores the unsaved input of a form on this device as a draft, until the input is saved or discarded. Called by
 * `useForm`, so forms need no code of their own for this. Editors that open their drafts themselves use `useDraft`
 * instead: `../drafts/index.ts` compares the two.
 */
import { getCurrentInstance, onScopeDispose, watch, type Ref } from 'vue'
import { isSame } from '@/both/edits'
import { copy } from '@/both/frozen'
import { formatShortDay } from '@/core/helpers/dateTime'
import { isDay, type Day } from '@/core/helpers/days'
import { loadedAccountId, type SessionKey } from '@/core/session'
import { t } from '@/i18n'
import { draftsOf, type OpenDraft } from '../drafts/drafts'
import { useAutosave } from '../drafts/useAutosave'
import { mergeDraft, type DraftValues, type FormDraft } from '../drafts/useDraft'
import { findTypedText } from './findTypedText'
import { confirmDiscard } from './confirmDiscard'
import { useVisibleNotices, type FormNotice } from './formNotices'

type Name = string | undefined
/** The file name of the component that calls `useForm`, and what the form edits (see `About` in `useForm.ts`). */
type Place = readonly [component: Name, about: Name]
/** The format of `place` in drafts that an older version of the application has stored. */
type OlderPlace = readonly [page: string, component: Name, fields: readonly string[], about: Name]
type StoredInput = FormDraft<Place | OlderPlace, object>

const inputs = draftsOf<StoredInput>('input-')

const matchesPlace = (storedPlace: StoredInput['place'], place: Place) => {
  if (storedPlace.length !== 4) return isSame(storedPlace, place)
  const [page, component, , about] = storedPlace
  // Today, `about` can begin with the id of a client or the kind of an event. In drafts of older versions of the
  // application, this id or kind is only in `page`.
  const possibleAbouts = page.split('/').map(part => [part, about].join(' '))
  return place[0] === component && [about, ...possibleAbouts].includes(place[1])
}

/** Returns the day in `values` if it differs from the day in `start`. */
const findOtherDay = (values: object, start: object): Day | undefined => {
  const isOther = ([field, day]: [string, unknown]) =>
    isDay(String(day)) && Reflect.get(values, field) !== day
  const [field] = Object.entries(start).find(isOther) ?? []
  return field && Reflect.get(values, field)
}

const isEmpty = (value: unknown) => value === undefined || value === ''
/** Returns a copy of `values` in which fields that have become empty have their value from `start`. */
const refillEmpty = <Values extends object>(values: Values, start: Values): Values => {
  const emptied = Object.entries(start).filter(([field]) => isEmpty(Reflect.get(values, field)))
  return { ...values, ...Object.fromEntries(emptied) }
}

interface DraftableForm<Values> {
  start: Readonly<Ref<Values>>
  values: Readonly<Ref<Values>>
  dirty: Readonly<Ref<boolean>>
  fillCount: Readonly<Ref<number>>
  /** Whether an input contains invalid text, such as "abc" in a number field. Its value is then empty. */
  hasInvalidInput: () => boolean
  isStored: () => boolean
  /**
   * Identifies what the form edits (see `About` in `useForm.ts`). False while the component shows another of its forms.
   */
  about: () => Name | false
  /** The `sessionKey` in which an older version of the application has stored a draft of this form. */
  olderDraftKey?: () => SessionKey<Values>
  resume: (left: DraftValues<Values>) => void
  restart: () => unknown
  mayClose: () => boolean | Promise<boolean>
}

/**
 * When the same form is opened again, restores its draft and shows a notice. If the form now begins with other values
 * than before, does not restore the draft, but shows a notice with a button for it. Otherwise, the draft could put
 * yesterday's client into a new session, or undo what was saved since.
 */
export const useFormDraft = <Values extends object>(form: DraftableForm<Values>) => {
  const component = getCurrentInstance()?.type.__name
  const currentPlace = (): Place => [component, form.about() || undefined]
  const isNew = () => !form.isStored() || !form.about()
  /**
   * If the form creates something new, all values of the draft are restored. If the form edits something stored, only
   * the fields that the user has changed are restored, so that changes of other users stay.
   */
  const restoreInput = (left: DraftValues<object>): DraftValues<Values> => {
    const { value: start } = form.start
    return isNew() ? { start, values: { ...start, ...left.values } } : mergeDraft(start, left)
  }

  const accountId = loadedAccountId()
  let openDraft: OpenDraft<StoredInput> | undefined
  let place: StoredInput['place']
  const store = () => {
    // Another user may have signed in before this screen is unmounted.
    if (!form.dirty.value || loadedAccountId() !== accountId) return
    if (!openDraft) place = currentPlace()
    openDraft ??= inputs.begin()
    const start = form.start.value
    const values = copy(form.values.value)
    // Drafts do not contain invalid text. Without the value from `start`, a restored draft would delete the stored value.
    openDraft.store({ place, start, values: form.hasInvalidInput() ? refillEmpty(values, start) : values })
  }
  useAutosave(() => [form.values.value, form.hasInvalidInput()], store)

  const visibleNotices = useVisibleNotices()
  let removeNotice = () => {}
  const showNotice = (notice: FormNotice, ended = () => {}) => {
    removeNotice()
    const notices = visibleNotices.value!
    notices.push(notice)
    removeNotice = () => {
      removeNotice = () => {}
      notices.splice(notices.indexOf(notice), 1)
      ended()
    }
  }
  /**
   * Whether the user has discarded a restored draft. Other drafts of this form are then only restored when the user
   * clicks the button in a notice.
   */
  let isDraftDiscarded = false
  const restore = (left: DraftValues<object>, draft?: OpenDraft<StoredInput>) => {
    const day = isNew() ? findOtherDay(left.values, form.start.value) : undefined
    form.resume(restoreInput(left))
    place = currentPlace()
    openDraft = draft
    const label = t(isNew() ? 'kit.form.BEGINANEW' : 'kit.form.BACKTOSAVED')
    const restart = () => {
      isDraftDiscarded = true
      return form.restart()
    }
    const hint = day && t('kit.form.DAYTHEN', { day: formatShortDay(day) })
    showNotice({ text: [t('kit.form.UNSAVED'), hint].filter(Boolean).join(' '), label, action: restart })
  }
  const offer = (draft: OpenDraft<StoredInput>, left: StoredInput) => {
    let isSettled = false
    const resume = async () => {
      isSettled = true
      if (!(await form.mayClose())) return void (isSettled = false)
      restore(left, draft)
    }
    const discard = async () => {
      if (!(await confirmDiscard())) return
      isSettled = true
      draft.end()
      removeNotice()
    }
    const words = findTypedText(left.values, left.start)
    const text = words ? t('kit.form.LEFTWORDS', { words }) : t('kit.form.LEFT')
    showNotice(
      { text, label: t('kit.form.BRINGBACK'), action: resume, discard },
      () => isSettled || draft.leave(),
    )
  }

  let latestFilling = 0
  const findDraft = async (filling: number) => {
    if (latestFilling !== filling) return
    const before = form.olderDraftKey?.()
    if (before?.value) {
      restore({ start: form.start.value, values: before.value })
      return before.clear()
    }
    const wanted = currentPlace()
    const draft = await inputs.resume(storedPlace => matchesPlace(storedPlace, wanted))
    const left = draft?.left
    if (!left || latestFilling !== filling || !visibleNotices.value) return draft?.leave()
    if (isSame(restoreInput(left).values, form.start.value)) return draft.end()
    const canRestore = isSame(left.start, form.start.value) && !form.dirty.value && !isDraftDiscarded
    if (!canRestore) return offer(draft, left)
    restore(left, draft)
  }
  /**
   * Searches for drafts run one after the other, because a search does not find a draft that the previous search still
   * has open.
   */
  let searches: Promise<unknown> = Promise.resolve()
  watch(
    () => !!visibleNotices.value && form.about() !== false && form.fillCount.value,
    filling => {
      if (!filling) {
        isDraftDiscarded = false
        return removeNotice()
      }
      if (filling === latestFilling) return
      latestFilling = filling
      searches = searches.then(() => findDraft(filling)).catch(console.error)
    },
    { immediate: true },
  )

  // When `dirty` becomes false, the form was saved or its input was discarded.
  watch(
    form.dirty,
    isDirty => {
      if (isDirty) return
      openDraft?.end()
      openDraft = undefined
      removeNotice()
    },
    { flush: 'sync' },
  )
  onScopeDispose(() => {
    latestFilling = 0
    removeNotice()
    openDraft?.leave()
  })

  return {
    /**
     * Runs `work`, which saves the form. Once the server has processed the calls of `work`, the draft is not restored
     * again, even if the responses are lost.
     */
    trackCalls<Result>(work: () => Result) {
      store()
      return openDraft ? openDraft.trackCalls(work) : work()
    },
    /**
     * Call this when the user leaves the form while it is being saved, and the returned function when the result is
     * known. If the form was saved, its draft is deleted. Otherwise, the draft is restored the next time.
     */
    detach() {
      const sent = openDraft
      openDraft = undefined
      return (isSaved: boolean) => (isSaved ? sent?.end() : sent?.leave())
    },
    /** For forms that are sent by the outbox (see `createDraft` in `useForm.ts`). */
    createDraft: (values: Values, name: string) =>
      openDraft && { key: openDraft.name, draft: { place, start: form.start.value, values }, name },
  }
}
