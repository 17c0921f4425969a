import { computed, getCurrentInstance, inject, provide, type InjectionKey } from 'vue'
import { fullName } from '@/both/people'
import { translateStoredWord, selectByLang } from '@/core/helpers/lang'
import { isInOpenDialog } from '../dialogs/dialogState'
import { createRegistry } from './registry'

type Name = () => string | undefined
/**
 * A list of functions, one for each document. A function returns undefined while its document exists. When the document
 * was deleted, the function returns the name of the document, or '' if it had no name.
 */
const DELETED_NAMES: InjectionKey<readonly Name[]> = Symbol('gone')
/** Open forms register a function here, which returns whether the form is on the screen. */
const forms = createRegistry<() => boolean>('forms on show')

const nameOf = (thing: object) => {
  const { name, title, personalData } = thing as { name?: string; title?: string; personalData?: object }
  return personalData ? fullName({ personalData }) : translateStoredWord(selectByLang(name ?? title))
}

const createContext = () => {
  const formsInside = forms.collect()
  const hasForm = () => [...formsInside].some(isOnShow => isOnShow())
  forms.register(hasForm)
  const deletedNames = [...inject(DELETED_NAMES, [])]
  provide(DELETED_NAMES, deletedNames)
  return { hasForm, deletedNames }
}
const contexts = new WeakMap<object, ReturnType<typeof createContext>>()
/**
 * Returns `hasForm` and `deletedNames` for the current component. All calls in one component get the same object,
 * because a component can provide only one `DELETED_NAMES`.
 */
const useContext = () => {
  const component = getCurrentInstance()
  if (!component) return { hasForm: () => false, deletedNames: [] }
  const place = contexts.get(component) ?? createContext()
  contexts.set(component, place)
  return place
}

interface Seen<Key, Thing> {
  readonly key?: Key
  readonly thing?: Thing
  readonly isGone?: boolean
}

/**
 * Returns the document that a page or dialog shows. If another user deletes the document while a form is open, still
 * returns the last version, so that no input is lost, and `GoneNotice` tells the user. Without an open form, the result
 * becomes undefined. `wanted` returns the key of the document, such as its id, and `find` the stored document.
 */
export const useOpenedDocument = <Key, Thing extends object>(
  wanted: () => Key | undefined,
  find: (key: Key) => Thing | undefined,
) => {
  const { hasForm, deletedNames } = useContext()
  const seen = computed<Seen<Key, Thing>>(before => {
    const key = wanted()
    const thing = key === undefined ? undefined : find(key)
    if (thing) return { key, thing }
    const isKept = before?.thing && before.key === key && hasForm()
    return isKept ? { ...before, isGone: true } : { key }
  })
  deletedNames.push(() => (seen.value.isGone ? nameOf(seen.value.thing!) : undefined))
  return computed(() => seen.value.thing)
}

/**
 * For notices such as `GoneNotice`. Returns the names of the documents that were deleted while the user had them open
 * in a form. Also tells `useOpenedDocument` that a form is open.
 */
export const useDeletedNames = () => {
  forms.register(isInOpenDialog())
  const above = inject(DELETED_NAMES, [])
  return computed(() => new Set(above.map(name => name()).filter(name => name !== undefined)))
}
