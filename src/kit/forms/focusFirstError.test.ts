// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { said } from '../messages/say'
import { focusFirstError } from './focusFirstError'

it.each([
  ['a field', '<input id="right" /><input id="wrong" aria-invalid="true" />'],
  [
    'what can be pressed in a group',
    '<div role="group" aria-invalid="true"><input type="file" hidden /><button id="wrong">File</button></div>',
  ],
])('leads to the first error: %s', async (_, form) => {
  document.body.innerHTML = form
  await focusFirstError()
  expect(document.activeElement?.id).toBe('wrong')
})

it('reads the reason out where Enter was pressed in the field itself', async () => {
  document.body.innerHTML = '<input aria-invalid="true" /><p class="field-error">No such day</p>'
  document.querySelector('input')!.focus()
  await focusFirstError()
  await vi.waitFor(() => expect(said.value).toBe('No such day'))
})
