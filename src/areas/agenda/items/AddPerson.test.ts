// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { render, screen } from '@testing-library/vue'
import { expect, it, vi } from 'vitest'
import { useTexts } from '@/i18n/testing'
import AddPerson from './AddPerson.vue'

it('adds the chosen person, even if the list was opened again and no longer contains this person', async () => {
  useTexts('es')
  const user = userEvent.setup()
  const rubén = { value: 'ruben', label: 'Rubén' }
  const search = async (text: string) => (text ? [rubén] : [{ value: 'alice', label: 'Alice' }])
  const add = vi.fn(async () => true)
  render(AddPerson, { props: { label: 'Cliente', actionLabel: 'Reservar', search, add } })
  const field = screen.getByLabelText('Cliente')
  await user.click(field)
  await user.type(await screen.findByRole('combobox', { name: 'Buscar' }), 'rub')
  await user.click(await screen.findByRole('option', { name: 'Rubén' }))
  await user.click(field)
  await screen.findByRole('option', { name: 'Alice' })
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('button', { name: 'Reservar' }))
  expect(add).toHaveBeenCalledWith(rubén)
})
