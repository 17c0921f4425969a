// @vitest-environment happy-dom
import { beforeAll, expect, it } from 'vitest'
import { ignoreDoubleClicksOnOtherButtons } from './doubleClicks'

beforeAll(ignoreDoubleClicksOnOtherButtons)

it.each([
  ['works on the same button', 'Next', ['Next', 'Next']],
  ['is ignored if the first click has changed the button', 'Save', ['Next']],
])('the second click of a double click %s', (_what, then, pressed) => {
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

it('the second click of a double click is ignored if the first click has removed the row', () => {
  document.body.innerHTML = '<p><button>Archive</button></p><p><button>Archive</button></p>'
  document.querySelectorAll('p').forEach(row => row.addEventListener('click', () => row.remove()))
  for (const detail of [1, 2])
    for (const type of ['mousedown', 'click'])
      document.querySelector('button')!.dispatchEvent(new MouseEvent(type, { detail, bubbles: true }))
  expect(document.querySelectorAll('p')).toHaveLength(1)
})
