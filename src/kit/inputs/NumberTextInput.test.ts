// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, fireEvent, render, screen } from '@testing-library/vue'
import { afterEach, expect, it } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { PRICE } from '@/both/bounds'
import { DateField, NumberTextField, useInvalidInputs } from '../forms'

afterEach(cleanup)

it('shows a stored price with the decimal sign of the language, and an error for an invalid price', async () => {
  const price = ref('159.50')
  let hasFaults = () => false
  render(
    defineComponent(() => {
      hasFaults = useInvalidInputs()
      const change = (now?: string) => (price.value = now ?? '')
      return () =>
        h(NumberTextField, {
          label: 'Price',
          ...PRICE,
          modelValue: price.value,
          'onUpdate:modelValue': change,
        })
    }),
  )
  const input = screen.getByLabelText<HTMLInputElement>('Price')
  const type = async (text: string) => {
    await userEvent.clear(input)
    await userEvent.type(input, text)
    await userEvent.tab()
    return [price.value, input.value, screen.queryByRole('alert')?.textContent, hasFaults()]
  }
  expect(input.value).toBe('159,50')
  expect(await type('1.200,50 €')).toEqual(['1200.5', '1.200,50 €', undefined, false])
  expect(await type('-20')).toEqual(['', '-20', 'kit.number.LOW', true])
  expect(input.getAttribute('aria-invalid')).toBe('true')

  price.value = '30'
  await nextTick()
  expect([input.value, hasFaults()]).toEqual(['30', false])
})

it.each([
  ['number', h(NumberTextField, { label: 'Weight', max: 100 }), '8-10'],
  ['date', h(DateField, { label: 'Birthday' }), 'mañana'],
])('shows the error of a %s only after the current click', async (_, field, typed) => {
  render(() => field)
  const input = screen.getByRole('textbox')
  await userEvent.type(input, typed)
  await fireEvent.mouseDown(document.body)
  await fireEvent.blur(input)
  expect(screen.queryByRole('alert')).toBeNull()
  await fireEvent.mouseUp(document.body)
  await fireEvent.click(document.body)
  expect(screen.getByRole('alert'), 'after the click').toBeTruthy()
})
