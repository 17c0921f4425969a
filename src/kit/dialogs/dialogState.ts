/** Tells components whether the dialog around them is open. Components stay mounted when their dialog closes. */
import { inject, provide, watch, type InjectionKey, type Ref } from 'vue'

const OPEN: InjectionKey<Readonly<Ref<boolean>>> = Symbol('open')

/** Tells the components in a dialog whether the dialog is open. Called by `KitDialog`. */
export const provideDialogState = (open: Readonly<Ref<boolean>>) => provide(OPEN, open)

/**
 * Calls `end` when the dialog around this component closes. Use this to stop things that would otherwise continue, such
 * as audio or an upload.
 */
export const whenDialogCloses = (end: () => void) => {
  const open = inject(OPEN, undefined)
  if (open) watch(open, isOpen => isOpen || end())
}

/** Returns a function that tells whether the dialog around this component is open. Always true outside of dialogs. */
export const isInOpenDialog = () => {
  const open = inject(OPEN, undefined)
  return () => open?.value ?? true
}
