// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { render, screen } from '@testing-library/vue'
import { expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import DecimalInput from './DecimalInput.vue'

it('shows a stored price with the reader’s comma, and what is typed as it is typed', async () => {
  const price = ref('159.50')
  render(
    defineComponent(
      () => () =>
        h(DecimalInput, {
          modelValue: price.value,
          'onUpdate:modelValue': (now: string) => (price.value = now),
        }),
    ),
  )
  const input = screen.getByRole<HTMLInputElement>('textbox')
  expect(input.value).toBe('159,50')

  await userEvent.clear(input)
  await userEvent.type(input, '89,5 €')
  expect([input.value, price.value]).toEqual(['89,5', '89.5'])
})
