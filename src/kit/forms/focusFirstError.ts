import { nextTick } from 'vue'
import { popupTarget } from '../dialogs/stack'
import { announce } from '../messages/announce'

const CONTROL = 'button, select, textarea, input:not([hidden]), [tabindex], [contenteditable]'

const isVisible = (element: Element) => element.getClientRects().length > 0

/**
 * Focuses the first control with an error in the topmost dialog or, if no dialog is open, on the page, so that users
 * see why nothing was saved. Returns false if no error is visible.
 */
export const focusFirstError = async () => {
  await nextTick()
  const find = (selector: string) =>
    [...popupTarget().querySelectorAll<HTMLElement>(selector)].find(isVisible)
  const invalid = find('[aria-invalid="true"]')
  // A group, such as a file upload, cannot have the focus: its first control gets the focus.
  const control = invalid?.matches(CONTROL) ? invalid : invalid?.querySelector<HTMLElement>(CONTROL)
  // Screen readers do not announce the error of a control that already has the focus.
  if (control && control === document.activeElement) announce(find('.field-error')?.textContent ?? '')
  control?.focus()
  return !!(invalid ?? find('.field-error'))
}
