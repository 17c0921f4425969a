// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { announcement } from '../messages/announce'
import { focusFirstError } from './focusFirstError'

it.each([
  ['a field', '<input id="right" /><input id="wrong" aria-invalid="true" />'],
  [
    'the button in a group',
    '<div role="group" aria-invalid="true"><input type="file" hidden /><button id="wrong">File</button></div>',
  ],
])('focuses the first control with an error: %s', async (_, form) => {
  document.body.innerHTML = form
  await focusFirstError()
  expect(document.activeElement?.id).toBe('wrong')
})

it('announces the error if its field already has the focus', async () => {
  document.body.innerHTML = '<input aria-invalid="true" /><p class="field-error">No such day</p>'
  document.querySelector('input')!.focus()
  await focusFirstError()
  await vi.waitFor(() => expect(announcement.value).toBe('No such day'))
})
