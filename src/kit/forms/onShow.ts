import { computed, hasInjectionContext, inject, provide, shallowReactive, type InjectionKey } from 'vue'
import { gathering } from './gathering'

/** What a form says of itself, above its fields. */
export interface FormNotice {
  text: string
  /** Of what can be done about it. */
  label: string
  action: () => unknown
  /** For whoever does not want it. */
  drop?: () => unknown
}
type Notices = FormNotice[]
const NOTICES: InjectionKey<Notices> = Symbol('notices')

export const noticesOfPage: Notices = shallowReactive([])
/** For a dialog, a screen or a card: what the forms in it say, for FormNotices. */
export const useNotices = () => {
  const notices: Notices = shallowReactive([])
  provide(NOTICES, notices)
  return notices
}

const controls = gathering<() => Notices | undefined>('controls')

/**
 * Where people type into a form, and read what it says: nowhere while its dialog is closed, or where only texts stand
 * until somebody edits them.
 */
export const useOnShow = () => {
  const told = controls.gather()
  return computed(() => {
    for (const placeOf of told) if (placeOf()) return placeOf()
    return undefined
  })
}
/** For whatever people type or choose with. */
export const tellOnShow = () => {
  const notices = hasInjectionContext() ? inject(NOTICES, noticesOfPage) : noticesOfPage
  controls.tell(() => notices)
}
/** For a dialog, which may stand in the form that it shows. */
export const tellWhileOpen = (isOpen: () => boolean) => {
  const inside = useOnShow()
  controls.tell(() => (isOpen() ? inside.value : undefined))
}
