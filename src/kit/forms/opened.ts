import { computed, getCurrentInstance, inject, provide, type InjectionKey } from 'vue'
import { fullName } from '@/both/people'
import { inOwnWords, selectByLang } from '@/core/helpers/lang'
import { isInOpenDialog } from '../dialogs/within'
import { gathering } from './gathering'

type Name = () => string | undefined
/** The names of what was opened above and is gone; an empty one where it has none. */
const GONE: InjectionKey<readonly Name[]> = Symbol('gone')
const forms = gathering<() => boolean>('forms on show')

const nameOf = (thing: object) => {
  const { name, title, personalData } = thing as { name?: string; title?: string; personalData?: object }
  return personalData ? fullName({ personalData }) : inOwnWords(selectByLang(name ?? title))
}

const begin = () => {
  const below = forms.gather()
  const hasForm = () => [...below].some(isOnShow => isOnShow())
  forms.tell(hasForm)
  const gone = [...inject(GONE, [])]
  provide(GONE, gone)
  return { hasForm, gone }
}
const places = new WeakMap<object, ReturnType<typeof begin>>()
/** One for each component, whatever was opened there. */
const placeHere = () => {
  const component = getCurrentInstance()
  if (!component) return { hasForm: () => false, gone: [] }
  const place = places.get(component) ?? begin()
  places.set(component, place)
  return place
}

interface Seen<Key, Thing> {
  readonly key?: Key
  readonly thing?: Thing
  readonly isGone?: boolean
}

/**
 * What a page or a dialog was opened for. Somebody else may delete it, or take it out of sight: while a form stands
 * below, it stays as it was last, and the buttons of the form say so.
 */
export const useOpened = <Key, Thing extends object>(
  wanted: () => Key | undefined,
  find: (key: Key) => Thing | undefined,
) => {
  const { hasForm, gone } = placeHere()
  const seen = computed<Seen<Key, Thing>>(before => {
    const key = wanted()
    const thing = key === undefined ? undefined : find(key)
    if (thing) return { key, thing }
    const stays = before?.thing && before.key === key && hasForm()
    return stays ? { ...before, isGone: true } : { key }
  })
  gone.push(() => (seen.value.isGone ? nameOf(seen.value.thing!) : undefined))
  return computed(() => seen.value.thing)
}

/** For what a form ends with. Gives the names of what is gone. */
export const useGone = () => {
  forms.tell(isInOpenDialog())
  const above = inject(GONE, [])
  return computed(() => new Set(above.map(name => name()).filter(name => name !== undefined)))
}
