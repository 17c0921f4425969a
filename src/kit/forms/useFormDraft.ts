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
import { accountAtHand, type SessionKey } from '@/core/session'
import { t } from '@/i18n'
import { draftsOf, type OpenDraft } from '../drafts/drafts'
import { useAutosave } from '../drafts/useAutosave'
import { onTopOf } from '../drafts/useDraft'
import { findTypedText } from './findTypedText'
import { confirmDiscard } from './confirmDiscard'
import { useVisibleNotices, type FormNotice } from './formNotices'

interface Typed<Values> {
  readonly start: Values
  readonly values: Values
}
type Name = string | undefined
/** The file name of the component that calls `useForm`, and what the form edits (see `About` in `useForm.ts`). */
type Place = readonly [component: Name, about: Name]
/** The place of drafts that older versions have stored. */
type OlderPlace = readonly [page: string, component: Name, fields: readonly string[], about: Name]
interface Input extends Typed<object> {
  readonly place: Place | OlderPlace
}

const inputs = draftsOf<Input>('input-')

const isAt = (kept: Input['place'], place: Place) => {
  if (kept.length !== 4) return isSame(kept, place)
  const [page, component, , about] = kept
  // Older versions stored the client or the kind of event only as a part of the page's address. Now it is the beginning
  // of `about`.
  const inTodaysWords = page.split('/').map(part => [part, about].join(' '))
  return place[0] === component && [about, ...inTodaysWords].includes(place[1])
}

/** Returns the day in `values`, if it differs from the day with which the form begins now (`start`). */
const findOtherDay = (values: object, start: object): Day | undefined => {
  const isOther = ([field, day]: [string, unknown]) =>
    isDay(String(day)) && Reflect.get(values, field) !== day
  const [field] = Object.entries(start).find(isOther) ?? []
  return field && Reflect.get(values, field)
}

interface KeptForm<Values> {
  start: Readonly<Ref<Values>>
  values: Readonly<Ref<Values>>
  dirty: Readonly<Ref<boolean>>
  /** How often the form was filled. */
  fillings: Readonly<Ref<number>>
  isStored: () => boolean
  /** Identifies what the form edits. False while the component shows another form. */
  about: () => Name | false
  /** The session key in which older versions of the form have kept a draft. */
  keptBefore?: () => SessionKey<Values>
  resume: (left: Typed<Values>) => void
  restart: () => unknown
  mayClose: () => boolean | Promise<boolean>
}

/**
 * When the same form is opened again, restores its draft, and a notice says so. If the form begins with other values
 * than at that time, a notice only offers the draft, because restoring it could put yesterday's client into a new
 * session, or undo what was saved since.
 */
export const useFormDraft = <Values extends object>(form: KeptForm<Values>) => {
  const component = getCurrentInstance()?.type.__name
  const placeNow = (): Place => [component, form.about() || undefined]
  const isNew = () => !form.isStored() || !form.about()
  /**
   * A draft of something new is restored whole, with the suggested values of that time. In something stored, only the
   * fields that the user has changed are replaced, so that changes of other users stay.
   */
  const restoreInput = (left: Typed<object>): Typed<Values> => {
    const { value: start } = form.start
    return isNew() ? { start, values: { ...start, ...left.values } } : onTopOf(start, left)
  }

  const writer = accountAtHand()
  let writing: OpenDraft<Input> | undefined
  let place: Input['place']
  const keep = () => {
    // Another user may have signed in before this screen is unmounted.
    if (!form.dirty.value || accountAtHand() !== writer) return
    if (!writing) place = placeNow()
    writing ??= inputs.begin()
    writing.keep({ place, start: form.start.value, values: copy(form.values.value) })
  }
  useAutosave(() => form.values.value, keep)

  const shownIn = useVisibleNotices()
  let removeNotice = () => {}
  const say = (notice: FormNotice, ended = () => {}) => {
    removeNotice()
    const notices = shownIn.value!
    notices.push(notice)
    removeNotice = () => {
      removeNotice = () => {}
      notices.splice(notices.indexOf(notice), 1)
      ended()
    }
  }
  /** The user has discarded a restored draft. Other drafts of the same thing are then offered instead of restored. */
  let isDraftDiscarded = false
  const goOnWith = (left: Typed<object>, found?: OpenDraft<Input>) => {
    const day = isNew() ? findOtherDay(left.values, form.start.value) : undefined
    form.resume(restoreInput(left))
    place = placeNow()
    writing = found
    const label = t(isNew() ? 'kit.form.BEGINANEW' : 'kit.form.BACKTOSAVED')
    const restart = () => {
      isDraftDiscarded = true
      return form.restart()
    }
    const hint = day && t('kit.form.DAYTHEN', { day: formatShortDay(day) })
    say({ text: [t('kit.form.UNSAVED'), hint].filter(Boolean).join(' '), label, action: restart })
  }
  const offer = (found: OpenDraft<Input>, left: Input) => {
    let isSettled = false
    const goOn = async () => {
      isSettled = true
      if (!(await form.mayClose())) return void (isSettled = false)
      goOnWith(left, found)
    }
    const discard = async () => {
      if (!(await confirmDiscard())) return
      isSettled = true
      found.end()
      removeNotice()
    }
    const words = findTypedText(left.values, left.start)
    const text = words ? t('kit.form.LEFTWORDS', { words }) : t('kit.form.LEFT')
    say({ text, label: t('kit.form.BRINGBACK'), action: goOn, discard }, () => isSettled || found.leave())
  }

  let sought = 0
  const seek = async (filling: number) => {
    if (sought !== filling) return
    const before = form.keptBefore?.()
    if (before?.value) {
      goOnWith({ start: form.start.value, values: before.value })
      return before.clear()
    }
    const wanted = placeNow()
    const found = await inputs.goOn(kept => isAt(kept, wanted))
    const left = found?.left
    if (!left || sought !== filling || !shownIn.value) return found?.leave()
    if (isSame(restoreInput(left).values, form.start.value)) return found.end()
    const isExpected = isSame(left.start, form.start.value) && !form.dirty.value && !isDraftDiscarded
    if (!isExpected) return offer(found, left)
    goOnWith(left, found)
  }
  /** Searches run one after the other, because a search finds only the drafts that the search before has closed. */
  let seeking: Promise<unknown> = Promise.resolve()
  watch(
    () => !!shownIn.value && form.about() !== false && form.fillings.value,
    filling => {
      if (!filling) {
        isDraftDiscarded = false
        return removeNotice()
      }
      if (filling === sought) return
      sought = filling
      seeking = seeking.then(() => seek(filling)).catch(console.error)
    },
    { immediate: true },
  )

  // When `dirty` becomes false, the form was saved or its input was discarded.
  watch(
    form.dirty,
    isDirty => {
      if (isDirty) return
      writing?.end()
      writing = undefined
      removeNotice()
    },
    { flush: 'sync' },
  )
  onScopeDispose(() => {
    sought = 0
    removeNotice()
    writing?.leave()
  })

  return {
    /**
     * Runs `work`, which saves the form. Once the server has processed its calls, the draft is not restored again, even
     * if the responses are lost.
     */
    carryBy<Result>(work: () => Result) {
      keep()
      return writing ? writing.carryBy(work) : work()
    },
    /**
     * For a form that the user leaves while it is being saved. The returned function deletes the draft if the form was
     * saved. Otherwise, the draft is restored the next time.
     */
    handOver() {
      const sent = writing
      writing = undefined
      return (isSaved: boolean) => (isSaved ? sent?.end() : sent?.leave())
    },
    /** See `useForm`. */
    wayBack: (values: Values, name: string) =>
      writing && { key: writing.name, draft: { place, start: form.start.value, values }, name },
  }
}
