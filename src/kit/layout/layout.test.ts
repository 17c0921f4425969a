// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, expect, it } from 'vitest'
import StepWizardShowcase from './StepWizard.showcase.vue'
import TabsShowcase from './Tabs.showcase.vue'

afterEach(cleanup)

it('opens the next step unless `beforeMove` returns false', async () => {
  render(StepWizardShowcase)
  const step = (title: RegExp) => screen.getByRole<HTMLButtonElement>('button', { name: title })
  const clickContinue = () => userEvent.click(screen.getByRole('button', { name: /CONTINUE|Continuar/ }))
  const panel = () => screen.getByRole('group')
  expect([step(/^Qué/).disabled, step(/^Cuándo/).disabled]).toEqual([false, true])

  await clickContinue()
  expect(panel().textContent).toContain('Escribe un título para continuar')
  await userEvent.type(screen.getByLabelText('Título'), 'Fuerza')
  await clickContinue()
  expect(panel().textContent).toBe('Lunes, 10:00')
  expect(document.activeElement).toBe(panel())

  await userEvent.click(step(/^Qué/))
  expect(screen.getByLabelText<HTMLInputElement>('Título').value).toBe('Fuerza')
  await userEvent.click(step(/^Cuándo/))
  expect(panel().textContent).toBe('Lunes, 10:00')
})

it('opens tabs with the arrow keys, Home and End', async () => {
  render(TabsShowcase)
  await userEvent.tab()
  const visited: string[] = []
  for (const key of ['ArrowLeft', 'ArrowRight', 'ArrowRight', 'End', 'Home']) {
    await userEvent.keyboard(`{${key}}`)
    visited.push(document.activeElement!.textContent!.slice(0, 5))
  }
  expect(visited).toEqual(['Archi', 'Activ', 'Pendi', 'Archi', 'Activ'])
  expect(screen.getByRole('tabpanel').textContent).toBe('128 clientes activos')
})
