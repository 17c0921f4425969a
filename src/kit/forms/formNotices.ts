/**
 * Notices of forms, such as "You left this unsaved". A notice appears at the top of the dialog, screen or card that
 * contains the fields of the form, and only while these fields are on the screen. `useFormDraft` adds the notices, and
 * `FormNotices` shows them.
 */
import { computed, hasInjectionContext, inject, provide, shallowReactive, type InjectionKey } from 'vue'
import { createRegistry } from './registry'

export interface FormNotice {
  text: string
  /** The label of the button that calls `action`. */
  label: string
  action: () => unknown
  /** Called by a second button, "Discard". Without this function, the button is not shown. */
  discard?: () => unknown
}
type Notices = FormNotice[]
const NOTICES: InjectionKey<Notices> = Symbol('notices')

/** The notices of forms that are in no dialog, screen or card with `useNotices`. */
export const pageNotices: Notices = shallowReactive([])
/** For dialogs, screens and cards: returns the notices of the forms inside, which `FormNotices` shows. */
export const useNotices = () => {
  const notices: Notices = shallowReactive([])
  provide(NOTICES, notices)
  return notices
}

const controls = createRegistry<() => Notices | undefined>('controls')

/**
 * For forms: returns the list to which the form adds its notices. Undefined while no control of the form is on the
 * screen, for example because its dialog is closed, or because the page shows plain text until the user edits it.
 */
export const useVisibleNotices = () => {
  const noticesOfControls = controls.collect()
  return computed(() => {
    for (const noticesOf of noticesOfControls) if (noticesOf()) return noticesOf()
    return undefined
  })
}
/** Called by every control, so that the form knows that one of its controls is on the screen. */
export const registerControl = () => {
  const notices = hasInjectionContext() ? inject(NOTICES, pageNotices) : pageNotices
  controls.register(() => notices)
}
/**
 * Tells the form whether its controls in a dialog are on the screen: only while the dialog is open. Called by every
 * dialog, because the component that calls `useForm` may be outside the dialog.
 */
export const registerDialog = (isOpen: () => boolean) => {
  const inside = useVisibleNotices()
  controls.register(() => (isOpen() ? inside.value : undefined))
}
