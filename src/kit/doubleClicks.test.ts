// @vitest-environment happy-dom
import { beforeAll, expect, it } from 'vitest'
import { keepDoubleClicksToTheirButton } from './doubleClicks'

beforeAll(keepDoubleClicksToTheirButton)

it.each([
  ['acts on the button that was meant', 'Next', ['Next', 'Next']],
  ['does nothing on another one that has taken its place', 'Save', ['Next']],
])('the second press of a double click %s', (_what, then, pressed) => {
  document.body.innerHTML = '<button>Next</button>'
  const button = document.querySelector('button')!
  const done: (string | null)[] = []
  button.addEventListener('click', () => {
    done.push(button.textContent)
    button.textContent = then
  })
  for (const detail of [1, 2])
    for (const type of ['mousedown', 'click'])
      button.dispatchEvent(new MouseEvent(type, { detail, bubbles: true, cancelable: true }))
  expect(done).toEqual(pressed)
})
