// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { closeDialog, type DialogId } from '@/kit/dialogs'
import AnimatedButton from './elements/animatedButton.vue'
import DesignSystem from './designSystem.vue'

const open = (section: string) => userEvent.click(screen.getByRole('button', { name: section }))
const choose = (label: string) => userEvent.selectOptions(screen.getByLabelText('Piece'), label)
const title = () => screen.getByRole('heading', { level: 1 }).textContent

afterEach(cleanup)

it('opens the first page of a section, but keeps the page if the section is already open', async () => {
  render(DesignSystem)
  expect(title()).toBe('Colors')

  await open('Elements')
  await choose('Chips')
  await open('Elements')
  expect(title()).toBe('Chips')

  await open('Components')
  await open('Elements')
  expect(title()).toBe('Radio buttons and check boxes')
  expect(screen.getByLabelText<HTMLSelectElement>('Piece').value).toBe('elements-radiocheck')
})

it('opens and closes each accordion item separately', async () => {
  render(DesignSystem)
  await open('Components')
  await choose('Accordion')
  const [first, second] = screen.getAllByRole('button', { expanded: false }) as [HTMLElement, HTMLElement]
  await userEvent.click(first)
  await userEvent.click(second)
  const arrow = () => document.getElementById('q1arrow')!.className
  expect(arrow()).toBe('icon-icon-misc-arrow-up')
  expect(second.getAttribute('aria-expanded')).toBe('true')

  await userEvent.click(first)
  expect(arrow()).toBe('icon-icon-misc-arrow-down')
  expect(document.getElementById('question1')!.classList.contains('show')).toBe(false)
})

it('remembers which alert was closed', async () => {
  render(DesignSystem)
  await open('Components')
  await choose('Alerts')
  await userEvent.click(screen.getAllByRole('button', { name: 'Cerrar el aviso' })[0]!)
  await choose('Accordion')
  await choose('Alerts')
  expect(document.querySelector('.alert-rounded-dsl.closed')).not.toBeNull()
  expect(document.querySelector('.alert-square-dsl.closed')).toBeNull()

  await userEvent.click(screen.getByRole('button', { name: 'Abrir el aviso' }))
  expect(document.querySelector('.closed')).toBeNull()
})

it('opens the right dialog for each button', async () => {
  render(DesignSystem)
  await open('Components')
  await choose('Modals')
  const opened: string[] = []
  for (const opener of document.querySelectorAll<HTMLElement>('.openers button')) {
    await userEvent.click(opener)
    const dialog = screen.getByRole('dialog', { name: 'Título Modal' })
    opened.push(dialog.id)
    await closeDialog(dialog.id as DialogId)
  }
  expect(opened).toEqual([
    'modal1440LBB',
    'modal1440L',
    'modal1440MBB',
    'modal1440M',
    'modal1440SBB',
    'modal1440S',
    'modalDrawer',
    'modalDrawerSmall',
  ])
})

describe('an animated button', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  it('shows "Loading" for three seconds, "Success" for two seconds, and then its own label', async () => {
    render(AnimatedButton, { props: { icon: 'actions-send', label: 'Enviar' } })
    const button = screen.getByRole('button')
    button.click()
    const shown = async (after: number) => {
      await vi.advanceTimersByTimeAsync(after)
      return [button.textContent.trim(), button.classList.contains('successButton')]
    }
    expect(await shown(2999)).toEqual(['Loading', false])
    expect(await shown(1)).toEqual(['Success', true])
    expect(await shown(1999)).toEqual(['Success', true])
    expect(await shown(1)).toEqual(['Enviar', false])
  })
})
