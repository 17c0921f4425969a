// The steps of a client's sign-up, shared by several tests.
import type { Page } from 'playwright-core'
import { expect } from 'vitest'

export const type = (page: Page, label: string, text: string) => page.getByLabel(label).fill(text)
export const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

export const answerHealthQuestions = async (page: Page) => {
  for (const [count, next] of [
    [2, 'Continuar'],
    [3, 'Continuar'],
    [2, 'Terminar'],
  ] as const) {
    await page.getByRole('button', { name: next, exact: true }).waitFor()
    const questions = page.getByRole('radiogroup')
    await expect.poll(() => questions.count()).toBe(count)
    for (const question of await questions.all()) await question.getByText('No', { exact: true }).click()
    await press(page, next)
  }
}
export const enterBodyData = async (page: Page) => {
  await type(page, '¿Cuándo naciste?', '28/02/1990')
  await press(page, 'Continuar')
  await type(page, '¿Cuánto pesas?', '61,555')
  await press(page, 'Continuar')
  await page.getByText('Has escrito 61,555. Escribe como mucho 2 decimales.').waitFor()
  await type(page, '¿Cuánto pesas?', '61,5')
  await press(page, 'Continuar')
  await type(page, '¿Cuánto mides?', '170')
  await press(page, 'Continuar')
}

const chooseGoal = (page: Page) =>
  page.getByRole('group', { name: '¿Qué quieres conseguir?' }).getByRole('button').first().click()

/** Completes the sign-up of a client who already has an account. */
export const completeInvitedSignUp = async (page: Page) => {
  await page.getByRole('checkbox').press('Space')
  expect(await page.getByLabel('Crea una contraseña').count()).toBe(0)
  await press(page, 'Continuar')
  await press(page, 'Hombre')
  await chooseGoal(page)
  await enterBodyData(page)
  await answerHealthQuestions(page)
}

/** Completes the sign-up from an empty form to the payment, or to the end if nothing has to be paid. */
export const signUp = async (page: Page, email: string) => {
  await type(page, 'Nombre', 'Zoë')
  await type(page, 'Apellidos', 'King & Co')
  await type(page, 'Correo electrónico', email)
  await type(page, 'Crea una contraseña', 'una clave mía')
  await page.getByRole('checkbox').press('Space')
  await press(page, 'Continuar')
  await press(page, 'Mujer')
  await chooseGoal(page)
  await enterBodyData(page)
  await answerHealthQuestions(page)
}
