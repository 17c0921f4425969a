// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { render, screen } from '@testing-library/vue'
import { expect, it } from 'vitest'
import SearchInput from './SearchInput.vue'

it('updates the model when the field loses the focus, without waiting for the delay', async () => {
  const { emitted } = render(SearchInput, { props: { delay: 60_000 } })
  await userEvent.type(screen.getByRole('searchbox'), 'tortitas')
  expect(emitted('update:modelValue')).toBeUndefined()
  await userEvent.tab()
  expect(emitted('update:modelValue')).toEqual([['tortitas']])
})
