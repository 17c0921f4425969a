import { computed, hasInjectionContext, inject, provide, shallowReactive, type InjectionKey } from 'vue'
import { createRegistry } from './registry'

/** A message with a button that a form shows above its fields, such as "You left this unsaved". */
export interface FormNotice {
  text: string
  /** The label of the button that calls `action`. */
  label: string
  action: () => unknown
  /** Called by a second button, "Discard". Without it, there is none. */
  discard?: () => unknown
}
type Notices = FormNotice[]
const NOTICES: InjectionKey<Notices> = Symbol('notices')

export const pageNotices: Notices = shallowReactive([])
/** For dialogs, screens and cards: returns the notices of the forms inside, which `FormNotices` shows. */
export const useNotices = () => {
  const notices: Notices = shallowReactive([])
  provide(NOTICES, notices)
  return notices
}

const controls = createRegistry<() => Notices | undefined>('controls')

/**
 * For forms: the list to which the form adds its notices. Undefined while no control of the form is on the screen, for
 * example because its dialog is closed, or because it shows plain text until the user edits it.
 */
export const useVisibleNotices = () => {
  const told = controls.collect()
  return computed(() => {
    for (const placeOf of told) if (placeOf()) return placeOf()
    return undefined
  })
}
/** Called by every control, so that the form around it knows that it is on the screen. */
export const registerControl = () => {
  const notices = hasInjectionContext() ? inject(NOTICES, pageNotices) : pageNotices
  controls.register(() => notices)
}
/** For dialogs: controls inside count only while the dialog is open. The form itself may be outside the dialog. */
export const registerDialog = (isOpen: () => boolean) => {
  const inside = useVisibleNotices()
  controls.register(() => (isOpen() ? inside.value : undefined))
}
