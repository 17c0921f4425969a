import { nextTick } from 'vue'
import { popupTarget } from '../dialogs/stack'
import { say } from '../messages/say'

const CONTROL = 'button, select, textarea, input:not([hidden]), [tabindex], [contenteditable]'

const isSeen = (element: Element) => element.getClientRects().length > 0

/**
 * Of the form in front: whoever has pressed a button far below sees why nothing happens. Tells whether anything there
 * says so.
 */
export const showFirstError = async () => {
  await nextTick()
  const find = (selector: string) => [...popupTarget().querySelectorAll<HTMLElement>(selector)].find(isSeen)
  const wrong = find('[aria-invalid="true"]')
  // Of a group, such as a place for a file, the first thing to press.
  const control = wrong?.matches(CONTROL) ? wrong : wrong?.querySelector<HTMLElement>(CONTROL)
  // Of the field in which Enter was pressed, nothing would be heard.
  if (control && control === document.activeElement) say(find('.field-error')?.textContent ?? '')
  control?.focus()
  return !!(wrong ?? find('.field-error'))
}
