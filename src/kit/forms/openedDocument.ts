import { computed, getCurrentInstance, inject, provide, type InjectionKey } from 'vue'
import { fullName } from '@/both/people'
import { inOwnWords, selectByLang } from '@/core/helpers/lang'
import { isInOpenDialog } from '../dialogs/within'
import { createRegistry } from './registry'

type Name = () => string | undefined
/** Each function returns the name of a deleted document ('' if it has no name), or undefined if it still exists. */
const GONE: InjectionKey<readonly Name[]> = Symbol('gone')
/** Each function returns whether a form is on the screen. */
const forms = createRegistry<() => boolean>('forms on show')

const nameOf = (thing: object) => {
  const { name, title, personalData } = thing as { name?: string; title?: string; personalData?: object }
  return personalData ? fullName({ personalData }) : inOwnWords(selectByLang(name ?? title))
}

const begin = () => {
  const below = forms.collect()
  const hasForm = () => [...below].some(isOnShow => isOnShow())
  forms.register(hasForm)
  const gone = [...inject(GONE, [])]
  provide(GONE, gone)
  return { hasForm, gone }
}
const places = new WeakMap<object, ReturnType<typeof begin>>()
/** Several calls in one component get the same object, because a component can provide only one list. */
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
 * Returns the document that a page or dialog shows. If another user deletes the document while a form of the page is
 * open, its last version stays, so that no input is lost, and `GoneNotice` tells the user. Without an open form, the
 * result becomes undefined. `wanted` returns the key of the document, such as its id, and `find` the stored document.
 */
export const useOpenedDocument = <Key, Thing extends object>(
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

/** For `GoneNotice`: returns the names of the deleted documents, and tells `useOpenedDocument` that a form is open. */
export const useDeletedNames = () => {
  forms.register(isInOpenDialog())
  const above = inject(GONE, [])
  return computed(() => new Set(above.map(name => name()).filter(name => name !== undefined)))
}
