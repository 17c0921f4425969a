import { getCurrentInstance, onScopeDispose, watch, type Ref } from 'vue'
import { isSame } from '@/both/edits'
import { copy } from '@/both/frozen'
import { formatShortDay } from '@/core/helpers/dateTime'
import { isDay, type Day } from '@/core/helpers/days'
import { accountAtHand, type SessionKey } from '@/core/session'
import { t } from '@/i18n'
import { draftsOf, type Writing } from '../drafts/drafts'
import { useAutosave } from '../drafts/useAutosave'
import { onTopOf } from '../drafts/useDraft'
import { firstWords } from './firstWords'
import { isGivenUp } from './givingUp'
import { useOnShow, type FormNotice } from './onShow'

interface Typed<Values> {
  readonly start: Values
  readonly values: Values
}
type Name = string | undefined
/** The component that holds the form, and what it is about. */
type Place = readonly [component: Name, about: Name]
/** An older version has kept the page and the names of the fields as well. */
type OlderPlace = readonly [page: string, component: Name, fields: readonly string[], about: Name]
interface Input extends Typed<object> {
  readonly place: Place | OlderPlace
}

const inputs = draftsOf<Input>('input-')

const isAt = (kept: Input['place'], place: Place) => {
  if (kept.length !== 4) return isSame(kept, place)
  const [page, component, , about] = kept
  // What only the address told then, such as the client or the kind of an event, stands before the rest by now.
  const inTodaysWords = page.split('/').map(part => [part, about].join(' '))
  return place[0] === component && [about, ...inTodaysWords].includes(place[1])
}

/** The day of what was left, where the form begins with another one by now. */
const otherDay = (values: object, start: object): Day | undefined => {
  const isOther = ([field, day]: [string, unknown]) =>
    isDay(String(day)) && Reflect.get(values, field) !== day
  const [field] = Object.entries(start).find(isOther) ?? []
  return field && Reflect.get(values, field)
}

interface KeptForm<Values> {
  start: Readonly<Ref<Values>>
  values: Readonly<Ref<Values>>
  dirty: Readonly<Ref<boolean>>
  /** Counts how often it was filled. */
  fillings: Readonly<Ref<number>>
  isStored: () => boolean
  /** False while something else stands in its place. */
  about: () => Name | false
  /** Where an earlier version has kept what was typed. */
  keptBefore?: () => SessionKey<Values>
  resume: (left: Typed<Values>) => void
  restart: () => unknown
  mayClose: () => boolean | Promise<boolean>
}

/**
 * Keeps on this device what is typed into a form, until it is saved or given up. When the form comes back, it goes on
 * with that, and says so. Where it begins with something else than it did then, that is only offered: nobody should
 * find yesterday's client in a new session, or undo what was saved since.
 */
export const useKeptInput = <Values extends object>(form: KeptForm<Values>) => {
  const component = getCurrentInstance()?.type.__name
  const placeNow = (): Place => [component, form.about() || undefined]
  const isNew = () => !form.isStored() || !form.about()
  /**
   * Something new comes back as it stood there, with what was suggested and accepted then. What others have changed in
   * something stored stays, and what was typed comes on top.
   */
  const broughtBack = (left: Typed<object>): Typed<Values> => {
    const { value: start } = form.start
    return isNew() ? { start, values: { ...start, ...left.values } } : onTopOf(start, left)
  }

  const writer = accountAtHand()
  let writing: Writing<Input> | undefined
  let place: Input['place']
  const keep = () => {
    // A screen may end after somebody else has signed in.
    if (!form.dirty.value || accountAtHand() !== writer) return
    if (!writing) place = placeNow()
    writing ??= inputs.begin()
    writing.keep({ place, start: form.start.value, values: copy(form.values.value) })
  }
  useAutosave(() => form.values.value, keep)

  const shownIn = useOnShow()
  /** Takes the notice away. */
  let hush = () => {}
  const say = (notice: FormNotice, ended = () => {}) => {
    hush()
    const notices = shownIn.value!
    notices.push(notice)
    hush = () => {
      hush = () => {}
      notices.splice(notices.indexOf(notice), 1)
      ended()
    }
  }
  /** Whoever begins anew does not want the next thing that was left, either. */
  let isBegunAnew = false
  const goOnWith = (left: Typed<object>, found?: Writing<Input>) => {
    const day = isNew() ? otherDay(left.values, form.start.value) : undefined
    form.resume(broughtBack(left))
    place = placeNow()
    writing = found
    const label = t(isNew() ? 'kit.form.BEGINANEW' : 'kit.form.BACKTOSAVED')
    const restart = () => {
      isBegunAnew = true
      return form.restart()
    }
    const hint = day && t('kit.form.DAYTHEN', { day: formatShortDay(day) })
    say({ text: [t('kit.form.UNSAVED'), hint].filter(Boolean).join(' '), label, action: restart })
  }
  const offer = (found: Writing<Input>, left: Input) => {
    let isSettled = false
    const goOn = async () => {
      isSettled = true
      if (!(await form.mayClose())) return void (isSettled = false)
      goOnWith(left, found)
    }
    const drop = async () => {
      if (!(await isGivenUp())) return
      isSettled = true
      found.end()
      hush()
    }
    const words = firstWords(left.values, left.start)
    const text = words ? t('kit.form.LEFTWORDS', { words }) : t('kit.form.LEFT')
    say({ text, label: t('kit.form.BRINGBACK'), action: goOn, drop }, () => isSettled || found.leave())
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
    if (isSame(broughtBack(left).values, form.start.value)) return found.end()
    const isExpected = isSame(left.start, form.start.value) && !form.dirty.value && !isBegunAnew
    if (!isExpected) return offer(found, left)
    goOnWith(left, found)
  }
  /** One after the other: what the first has found, and left, is there for the next. */
  let seeking: Promise<unknown> = Promise.resolve()
  watch(
    () => !!shownIn.value && form.about() !== false && form.fillings.value,
    filling => {
      if (!filling) {
        isBegunAnew = false
        return hush()
      }
      if (filling === sought) return
      sought = filling
      seeking = seeking.then(() => seek(filling)).catch(console.error)
    },
    { immediate: true },
  )

  // Saved, or given up.
  watch(
    form.dirty,
    isDirty => {
      if (isDirty) return
      writing?.end()
      writing = undefined
      hush()
    },
    { flush: 'sync' },
  )
  onScopeDispose(() => {
    sought = 0
    hush()
    writing?.leave()
  })

  return {
    /** The server's word ends it, also when its answer gets lost. */
    carryBy<Result>(work: () => Result) {
      keep()
      return writing ? writing.carryBy(work) : work()
    },
    /** For a form that is left while it is still being saved: gives what ends the input, or leaves it for another time. */
    handOver() {
      const sent = writing
      writing = undefined
      return (isSaved: boolean) => (isSaved ? sent?.end() : sent?.leave())
    },
    wayBack: (values: Values, name: string) =>
      writing && { key: writing.name, draft: { place, start: form.start.value, values }, name },
  }
}
