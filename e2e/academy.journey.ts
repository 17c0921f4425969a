import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { startSystem } from './system'

const system = startSystem()

it('a trainer buys a course, completes a lesson, and finds it completed after a reload', async () => {
  const page = await system.visit('/academy-home', { as: 'professional', phone: true })
  await page
    .getByRole('link', { name: /Monta tu equipo/ })
    .first()
    .click()
  await page.getByText('Disponible al comprar el curso').first().waitFor({ state: 'attached' })
  await page.getByRole('button', { name: 'Comprar', exact: true }).click()
  await page.getByRole('link', { name: 'Volver sin pagar' }).click()
  await page.getByRole('button', { name: 'Comprar', exact: true }).click()
  await page.getByRole('button', { name: 'Pagar 24,99 €' }).click()
  await page.getByRole('link', { name: 'Ver curso' }).click()

  const lesson = page.getByRole('button', { name: /Los primeros 30 días/ })
  await lesson.click()
  await system.refuse('completeVideo', 'Ahora no puede ser.')
  const form = page.frameLocator('iframe[title="Los primeros 30 días"]')
  await form.getByLabel(/Qué te llevas/).fill('Un plan')
  await form.getByRole('button', { name: 'Enviar' }).click()
  await page.getByText('Ahora no puede ser.').waitFor()
  await page.getByRole('button', { name: 'Reintentar' }).click()
  await page.getByRole('button', { name: 'Volver al curso' }).click()
  await lesson.getByText('Completado').waitFor()
  await page.reload()
  await lesson.getByText('Completado').waitFor()
  expect(await page.getByRole('button', { name: 'Comprar', exact: true }).count()).toBe(0)

  await page.goto(system.address('/academy-home/pack'))
  await page.getByRole('button', { name: 'Comprar pack completo' }).click()
  await page.getByRole('button', { name: 'Pagar 69,99 €' }).click()
  // All courses are bought now, so the link opens the course that was opened last.
  await page.getByRole('link', { name: 'Ver curso' }).click()
  await lesson.getByText('Completado').waitFor()
  await page.goto(system.address('/academy-home'))
  await page.getByRole('heading', { name: 'Cursos comprados' }).waitFor()
  expect(await page.getByText('Explora más áreas').count()).toBe(0)
})

const fillIn = async (friend: Page, email: string, name: string) => {
  await friend.getByLabel('Tu correo electrónico').fill(email)
  await friend.getByRole('checkbox', { name: /Acepto/ }).press('Space')
  await friend.getByRole('button', { name: 'Continuar' }).click()
  await friend.getByLabel('Nombre y apellidos').fill(name)
  await friend.getByLabel('Contraseña', { exact: true }).fill('a good password')
}

it('a trainer shares an invitation link and code, and sees who has signed up with them', async () => {
  const page = await system.visit('/referidos', { as: 'professional', phone: true })
  await page.getByText('LAURA24').waitFor()
  await page.evaluate(() => {
    navigator.share = async data => void (document.title = data!.url!)
  })
  await page.getByRole('button', { name: 'Compartir' }).click()
  await page.waitForFunction(() => document.title.includes('?ref='))
  const link = await page.title()

  const friend = await system.visit(link.replace(system.address(''), ''))
  await fillIn(friend, 'eva@example.com', 'Eva Ruiz')
  await friend.getByRole('button', { name: 'Crear mi cuenta' }).click()
  await friend.waitForURL('**/completar-perfil')

  const other = await system.visit('/acceso-usuarios-plataforma')
  await fillIn(other, 'iker@example.com', 'Iker Sanz')
  const code = other.getByLabel(/Código de invitación/)
  const signUp = other.getByRole('button', { name: 'Crear mi cuenta' })
  await code.fill('laura25')
  await signUp.click()
  await other.getByText('No conocemos este código').waitFor()
  await code.fill(' laura24')
  await signUp.click()
  await other.waitForURL('**/completar-perfil')

  await page.reload()
  await page.getByText('Eva', { exact: true }).waitFor()
  await page.getByText('Iker', { exact: true }).waitFor()
})

it('a trainer accepts the terms of the club, and the menu opens the club directly afterwards', async () => {
  const page = await system.visit('/inicio-profesional', { as: 'professional' })
  const openClub = async () => {
    await page.getByRole('button', { name: /Laura/ }).click()
    await page.getByRole('menuitem', { name: 'TraloClub' }).click()
  }
  await openClub()
  const join = page.getByRole('button', { name: 'Entrar en el club' })
  expect(await join.isDisabled()).toBe(true)
  await page.getByRole('checkbox', { name: /Acepto/ }).press('Space')
  await system.refuse('getTraloClub', 'Ahora no puede ser.')
  await join.click()
  await page.getByText('Ahora no puede ser.').waitFor()
  await join.click()
  await page.waitForURL('**/club')
  await page.frameLocator('iframe').getByText('Bienvenido a TraloClub').waitFor()
  await page.goto(system.address('/inicio-profesional'))
  await openClub()
  await page.waitForURL('**/club')
})
