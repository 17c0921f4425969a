// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen, waitFor } from '@testing-library/vue'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { defineComponent, h, ref, type Component } from 'vue'
import { useTexts } from '@/i18n/testing'
import MultiSelect from './MultiSelect.vue'
import type { Option } from './options'
import SearchSelect from './SearchSelect.vue'
import TagInput from './TagInput.vue'

const user = userEvent.setup()
const people = ['Ángel', 'Begoña', 'Carla', 'Dani', 'Eva', 'Fran', 'Gala', 'Hugo', 'Íñigo'].map(
  (label, at) => ({
    value: at,
    label,
  }),
)

/** Mounts an input with a label, as on a screen. Returns its current value. */
const show = <Value>(input: Component, start: Value, props = {}) => {
  const value = ref(start)
  const screenOf = defineComponent({
    setup: () => () => [
      h('label', { for: 'input' }, 'Field'),
      h(input as never, {
        id: 'input',
        modelValue: value.value,
        'onUpdate:modelValue': (now: Value) => (value.value = now as never),
        ...props,
      }),
    ],
  })
  render(screenOf)
  return value
}

beforeAll(() => useTexts('es'))
afterEach(cleanup)

it('opens, searches and selects by keyboard, and returns the focus', async () => {
  const chosen = show<number | undefined>(SearchSelect, undefined, { options: people })
  screen.getByLabelText('Field').focus()
  await user.keyboard('{ArrowDown}')
  await waitFor(() => expect(document.activeElement).toBe(screen.getByRole('combobox', { name: 'Buscar' })))
  await user.keyboard('inig{Enter}')
  expect(chosen.value).toBe(8)
  expect(document.activeElement).toBe(screen.getByLabelText('Field'))
  expect(screen.queryByRole('listbox')).toBeNull()
})

it('ignores the results of a search if a newer search has started', async () => {
  const answers: Record<string, (options: Option<string>[]) => void> = {}
  const search = (text: string) => new Promise<Option<string>[]>(answer => (answers[text] = answer))
  show<string | undefined>(SearchSelect, undefined, { search })
  await user.click(screen.getByLabelText('Field'))
  const field = await screen.findByRole('combobox', { name: 'Buscar' })
  await user.type(field, 'old')
  await waitFor(() => expect(answers.old).toBeDefined())
  await user.clear(field)
  await user.type(field, 'new')
  await waitFor(() => expect(answers.new).toBeDefined())
  answers.new!([{ value: 'new', label: 'New one' }])
  answers.old!([{ value: 'old', label: 'Old one' }])
  await user.click(await screen.findByRole('option', { name: 'New one' }))
  expect(screen.getByLabelText('Field').textContent).toContain('New one')
})

it('chooses the first result for the typed text if Enter is pressed before the server has answered', async () => {
  const search = async (text: string) => {
    await new Promise(answer => setTimeout(answer, 20))
    return people.filter(({ label }) => label.startsWith(text))
  }
  const chosen = show<number | undefined>(SearchSelect, undefined, { search })
  await user.click(screen.getByLabelText('Field'))
  await screen.findByRole('option', { name: 'Carla' })
  await user.keyboard('Carla{Enter}{Tab}')
  await waitFor(() => expect(chosen.value).toBe(2))

  // With the arrow keys, the user chooses one of the options that are still shown.
  await user.click(screen.getByLabelText('Field'))
  await screen.findByRole('option', { name: 'Carla' })
  await user.keyboard('E{ArrowDown}{Enter}')
  expect(chosen.value).toBe(1)
})

it('chooses the option with the typed name from a short list without a search field', async () => {
  const options = ['Eva', 'Ana Pla', 'Ana Íñigo', 'Leo'].map((label, value) => ({ label, value }))
  const chosen = show<number>(SearchSelect, 0, { options })
  screen.getByLabelText('Field').focus()
  await user.keyboard('ana i{Enter}')
  expect(chosen.value).toBe(2)
  await user.keyboard('Leonor{Enter}')
  expect(chosen.value, 'no option begins with this name').toBe(2)
})

it('selects several options, or with "single" only the last one', async () => {
  const options = people.map(person => ({ ...person, dot: `colour-${person.value}` }))
  const several = show<number[]>(MultiSelect, [0], { options })
  await user.click(screen.getByLabelText('Field'))
  await user.click(screen.getByRole('option', { name: 'Carla' }))
  await user.click(screen.getByRole('option', { name: 'Ángel' }))
  expect(several.value).toEqual([2])
  expect(document.querySelector('.chip-tag .colour-2'), 'the same color as in the list').not.toBeNull()
  await user.keyboard('{Escape}')
  expect(document.activeElement).toBe(screen.getByLabelText('Field'))
  cleanup()
  const one = show<number[]>(MultiSelect, [0], { options: people, single: true })
  await user.click(screen.getByLabelText('Field'))
  await user.click(screen.getByRole('option', { name: 'Carla' }))
  expect(one.value).toEqual([2])
})

it('adds typed, pasted and suggested tags, without duplicates', async () => {
  const tags = show<string[]>(TagInput, ['fuerza'], { lowerCase: true, suggestions: ['fútbol', 'yoga'] })
  const field = screen.getByLabelText('Field')
  await user.type(field, ' Espalda {Enter}FUERZA,')
  expect(tags.value).toEqual(['fuerza', 'espalda'])
  await user.type(field, 'fu')
  await user.paste('uno, dos\ndos')
  expect(tags.value).toEqual(['fuerza', 'espalda', 'uno', 'dos'])
  await user.type(field, 't')
  await user.click(screen.getByRole('option', { name: 'fútbol' }))
  await user.keyboard('{Backspace}{Backspace}')
  expect(tags.value).toEqual(['fuerza', 'espalda', 'uno'])
})

it('hides the suggested tags after Escape, until the user types or clicks again', async () => {
  show<string[]>(TagInput, [], { suggestions: ['yoga'] })
  const field = screen.getByLabelText('Field')
  const isOpen = () => !!screen.queryByRole('listbox')
  await user.click(field)
  expect(isOpen()).toBe(true)
  await user.keyboard('{Escape}')
  expect([isOpen(), document.activeElement]).toEqual([false, field])
  await user.keyboard('y')
  expect(isOpen()).toBe(true)
  await user.keyboard('{Escape}')
  await user.click(field)
  expect(isOpen()).toBe(true)
})
