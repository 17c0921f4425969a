import { nextTick } from 'vue'
import { popupTarget } from '../dialogs/stack'

const CONTROL = 'button, select, textarea, input:not([hidden]), [tabindex], [contenteditable]'

/** Of the form in front: whoever has pressed a button far below sees why nothing happens. */
export const showFirstError = async () => {
  await nextTick()
  const wrong = popupTarget().querySelector<HTMLElement>('[aria-invalid="true"]')
  // Of a group, such as a place for a file, the first thing to press.
  const control = wrong?.matches(CONTROL) ? wrong : wrong?.querySelector<HTMLElement>(CONTROL)
  control?.focus()
}
