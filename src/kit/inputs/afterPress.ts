let isPressed = false
for (const type of ['mousedown', 'mouseup'] as const)
  globalThis.document?.addEventListener(type, () => (isPressed = type === 'mousedown'), { capture: true })

/**
 * For what comes up as a field is left: it would move a button from under the finger that has left the field by pressing
 * it, and the press would be lost. What the button does finds it there.
 */
export const afterPress = (show: () => unknown) => {
  if (!isPressed) return void show()
  document.addEventListener('click', show, { capture: true, once: true })
  const end = () => {
    document.removeEventListener('click', show, { capture: true })
    show()
  }
  document.addEventListener('mouseup', () => setTimeout(end), { capture: true, once: true })
}
