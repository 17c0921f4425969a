// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { showFirstError } from './firstError'

it.each([
  ['a field', '<input id="right" /><input id="wrong" aria-invalid="true" />'],
  [
    'what can be pressed in a group',
    '<div role="group" aria-invalid="true"><input type="file" hidden /><button id="wrong">File</button></div>',
  ],
])('leads to the first error: %s', async (_, form) => {
  document.body.innerHTML = form
  await showFirstError()
  expect(document.activeElement?.id).toBe('wrong')
})
