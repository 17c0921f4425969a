import { ref, type ShallowRef } from 'vue'

/** Returns the name of a control, from its label, its attributes or its text. The pop-up has this name as its title. */
const nameOf = (control: HTMLElement) => {
  const label = (control as HTMLButtonElement).labels?.[0]
  const labelledBy = document.getElementById(control.getAttribute('aria-labelledby') ?? '')
  const text = label?.textContent ?? labelledBy?.textContent ?? control.getAttribute('aria-label')
  return (text ?? control.textContent!).replace(/\*\s*$/, '').trim()
}

/** Whether the key types a character, and is not a shortcut such as Ctrl+C. */
export const typesCharacter = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  key.length === 1 && !ctrlKey && !metaKey && !altKey

/**
 * Opens the pop-up of a select by a click, an arrow key or a letter. `typed` is this letter, with which the search
 * begins. `title` is the title of the pop-up.
 */
export const useSelectPopup = (control: Readonly<ShallowRef<HTMLElement | null>>) => {
  const opened = ref(false)
  const typed = ref('')
  const title = ref('')

  const open = (text = '') => {
    typed.value = text
    title.value = nameOf(control.value!)
    opened.value = true
  }
  const openByKey = (event: KeyboardEvent) => {
    const isLetter = typesCharacter(event) && event.key !== ' '
    if (!isLetter && event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return
    event.preventDefault()
    open(isLetter ? event.key : '')
  }
  const toggle = () => {
    if (opened.value) opened.value = false
    else open()
  }
  return { opened, typed, title, toggle, openByKey }
}
