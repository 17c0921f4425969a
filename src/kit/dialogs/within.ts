import { inject, provide, watch, type InjectionKey, type Ref } from 'vue'

const OPEN: InjectionKey<Readonly<Ref<boolean>>> = Symbol('open')

export const tellWhetherOpen = (open: Readonly<Ref<boolean>>) => provide(OPEN, open)

/** A dialog keeps its contents when it closes: what goes on there by itself has to end. */
export const whenDialogCloses = (end: () => void) => {
  const open = inject(OPEN, undefined)
  if (open) watch(open, isOpen => isOpen || end())
}

/** Also for what stands on a page. */
export const isInOpenDialog = () => {
  const open = inject(OPEN, undefined)
  return () => open?.value ?? true
}
