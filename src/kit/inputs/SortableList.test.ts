// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { render, screen } from '@testing-library/vue'
import { beforeAll, expect, it } from 'vitest'
import { useTexts } from '@/i18n/testing'
import SortableList from './SortableList.vue'

beforeAll(() => useTexts('es'))

it('moves an item by keyboard, keeps the focus on it, and announces its position', async () => {
  const user = userEvent.setup()
  let items: readonly string[] = Object.freeze(['one', 'two', 'three'])
  const { rerender } = render(SortableList, {
    props: {
      modelValue: items,
      itemKey: (item: string) => item,
      itemName: (item: string) => item,
      'onUpdate:modelValue': (now: string[]) => rerender({ modelValue: (items = now) }),
    } as never,
  })
  ;(await screen.findByRole('button', { name: /Mover one/ })).focus()
  await user.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}')
  expect(items).toEqual(['two', 'three', 'one'])
  expect(document.activeElement).toBe(screen.getByRole('button', { name: /Mover one/ }))
  screen.getByText('one: posición 3 de 3')
})
