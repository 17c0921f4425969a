import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { CLIENT } from '../server/demo/core'
import { db } from '../server/store/store'
import { startSystem } from './system'

const system = startSystem()

const threadOf = (page: Page) => {
  const composer = page.getByRole('textbox', { name: 'Escribe aquí…' })
  const write = async (text: string) => {
    await composer.fill(text)
    await composer.press('Enter')
  }
  return { thread: page.getByRole('log', { name: 'Laura Moreno' }), composer, write }
}
const sentBy = (from: string) =>
  db.Messages.find({ 'from._id': from }, { sort: { createdAt: -1 }, limit: 4 }).map(({ content }) => content)

it('a client writes messages offline and closes the page, and later any page sends them once and in order', async () => {
  const page = await system.visit('/chat', { as: 'client', phone: true })
  await page.locator('.selectChat', { hasText: 'Laura Moreno' }).click()
  const { thread, composer, write } = threadOf(page)
  await page.context().setOffline(true)
  for (const text of ['uno', 'dos', 'mejor no', 'tres']) await write(text)
  await composer.fill('Y otra')
  const unwanted = thread.locator('.outgoing-message', { hasText: 'mejor no' })
  await unwanted.getByRole('button', { name: 'No enviar' }).click()
  expect(sentBy(CLIENT)).not.toContain('uno')
  await page.goto('about:blank').catch(() => {})
  await page.context().setOffline(false)
  await page.goto(system.address('/inicio'))
  await expect
    .poll(() => sentBy(CLIENT), { timeout: 20_000 })
    .toEqual(['tres', 'dos', 'uno', expect.anything()])
  await page.goto(system.address('/chat'))
  await thread.getByText('tres').waitFor()
  expect(await composer.inputValue()).toBe('Y otra\nmejor no')
})

it('a client cancels the sending of a photo, and has to confirm that it is deleted', async () => {
  const page = await system.visit('/chat', { as: 'client', phone: true })
  await page.locator('.selectChat', { hasText: 'Laura Moreno' }).click()
  const { composer } = threadOf(page)
  await composer.waitFor()
  await page.context().setOffline(true)
  await page.setInputFiles('input[type=file]', 'public/img/wallPaper1.jpg')
  const photo = page.locator('.outgoing-message')
  const cancelPhoto = async (answer: string) => {
    await photo.getByRole('button', { name: 'No enviar' }).click()
    await page.getByRole('alertdialog').getByRole('button', { name: answer }).click()
    await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  }
  await cancelPhoto('Volver')
  expect(await photo.count()).toBe(1)
  await cancelPhoto('Borrar sin enviar')
  await expect.poll(() => photo.count()).toBe(0)
})

it('a trainer signs out with an unsent message, and has to confirm that it is deleted', async () => {
  const page = await system.visit('/chat', { as: 'professional' })
  await page.getByLabel('Solo mis clientes').uncheck()
  await page.locator('.selectChat', { hasText: 'María García' }).click()
  const composer = page.getByRole('textbox', { name: 'Escribe aquí…' })
  await composer.waitFor()
  await page.context().setOffline(true)
  await composer.fill('Sin cobertura')
  await composer.press('Enter')
  const signOut = async (answer: string) => {
    await page.getByRole('button', { name: 'Laura' }).click()
    await page.getByText('Cerrar sesión', { exact: true }).click()
    await page.getByRole('alertdialog', { name: 'Sin enviar: 1' }).getByText(answer).click()
  }
  await signOut('Volver')
  await page.locator('.outgoing-message', { hasText: 'Sin cobertura' }).waitFor()
  await signOut('Cerrar sesión y borrar')
  await page.context().setOffline(false)
  await system.signIn(page, 'professional')
  await page.waitForTimeout(1000)
  expect(db.Messages.count({ content: 'Sin cobertura' })).toBe(0)
})

it('a client opens refused messages from a notice on another page, and sends or deletes them there', async () => {
  const page = await system.visit('/chat', { as: 'client', phone: true })
  await page.locator('.selectChat', { hasText: 'Laura Moreno' }).click()
  const { composer, write } = threadOf(page)
  await composer.waitFor()
  await page.context().setOffline(true)
  for (const text of ['Vuelve a intentarlo', 'Ya no hace falta']) await write(text)
  await system.refuse('addMessage', 'Ya no es tu entrenadora.', 2)
  await page.goto('about:blank').catch(() => {})
  await page.context().setOffline(false)
  await page.goto(system.address('/inicio'))
  await page.getByRole('button', { name: 'Ver qué es' }).click()
  const message = (text: string) =>
    page
      .getByRole('dialog', { name: 'Sin enviar' })
      .locator('li', { hasText: 'Laura Moreno' })
      .filter({ hasText: text })
  await message('Ya no hace falta').getByRole('button', { name: 'Intentar ahora' }).waitFor()
  await message('Vuelve a intentarlo').getByRole('button', { name: 'Intentar ahora' }).click()
  await expect.poll(() => sentBy(CLIENT)).toContain('Vuelve a intentarlo')
  await message('Ya no hace falta').getByRole('button', { name: 'No enviar' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Borrar sin enviar' }).click()
  await page.getByRole('dialog', { name: 'Sin enviar' }).waitFor({ state: 'hidden' })
  await page.reload()
  await page.getByRole('link', { name: 'Chat' }).waitFor()
  await page.waitForTimeout(1000)
  expect(await page.getByText('No se ha enviado').count()).toBe(0)
})
