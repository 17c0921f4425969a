import { nextTick } from 'vue'
import { popupTarget } from '../dialogs/stack'

/** Of the form in front: whoever has pressed a button far below sees why nothing happens. */
export const showFirstError = async () => {
  await nextTick()
  popupTarget().querySelector<HTMLElement>('[aria-invalid="true"]')?.focus()
}
