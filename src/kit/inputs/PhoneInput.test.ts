// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import PhoneInput from './PhoneInput.vue'

const user = userEvent.setup()
afterEach(cleanup)

const showField = async () => {
  const field = ref<InstanceType<typeof PhoneInput>>()
  render(defineComponent({ setup: () => () => h(PhoneInput, { ref: field }) }))
  await vi.waitFor(() => expect(field.value!.parts().dialCode).toBe('+34'))
  const text = screen.getByRole<HTMLInputElement>('textbox')
  return { text, number: () => field.value!.checkValid() && Object.values(field.value!.parts()).join(' ') }
}

it.each([
  ['612345678', '612345678 +34 es'],
  ['612 34 56 78', '612345678 +34 es'],
  ['+34612345678', '612345678 +34 es'],
  ['+34 612 34 56 78', '612345678 +34 es'],
  ['0034612345678', '612345678 +34 es'],
  ['34612345678', '612345678 +34 es'],
  ['(+34) 612-345-678', '612345678 +34 es'],
  ['+393331234567', '3331234567 +39 it'],
  ['00 44 7400 123456', '7400123456 +44 gb'],
  ['6123456789', false],
  ['61234567', false],
])('reads %s, typed or pasted, as %s', async (typed, expected) => {
  const { text, number } = await showField()
  await user.type(text, typed)
  expect(number(), 'typed').toBe(expected)
  await user.clear(text)
  await user.click(text)
  await user.paste(typed)
  expect(number(), 'pasted').toBe(expected)
})
