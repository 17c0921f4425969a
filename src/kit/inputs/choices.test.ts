// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import CheckBox from './CheckBox.vue'
import RadioGroup from './RadioGroup.vue'
import SelectInput from './SelectInput.vue'

afterEach(cleanup)

const options = [
  { value: 'yes', label: 'Yes' },
  { value: 'no', label: 'No' },
]

it('shows the value of the model again if the parent refuses a change', async () => {
  const refuse = vi.fn()
  const stored = { modelValue: 'yes', options, 'onUpdate:modelValue': refuse }
  render(CheckBox, { props: { ...stored, modelValue: true, label: 'Seen' } })
  const box = screen.getByLabelText<HTMLInputElement>('Seen')
  await userEvent.click(box)
  await nextTick()
  expect(box.checked).toBe(true)

  render(RadioGroup<string>, { props: stored })
  await userEvent.click(screen.getByLabelText('No'))
  await nextTick()
  expect(screen.getByLabelText<HTMLInputElement>('Yes').checked).toBe(true)

  render(SelectInput<string>, { props: stored })
  const select = screen.getByRole<HTMLSelectElement>('combobox')
  await userEvent.selectOptions(select, 'no')
  await nextTick()
  expect(select.selectedOptions[0]!.text).toBe('Yes')
  expect(refuse.mock.calls).toEqual([[false], ['no'], ['no']])
})
