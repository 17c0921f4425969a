import { expect, it } from 'vitest'
import { startSystem } from './system'

const system = startSystem()
const GROUP = 'Reto de primavera'

it('a trainer creates a group, and a member is notified of the first post, reacts and answers', async () => {
  const trainer = await system.visit('/clientes/grupos', { as: 'professional' })
  await trainer.getByRole('button', { name: 'Nuevo grupo' }).first().click()
  const dialog = trainer.getByRole('dialog', { name: 'Nuevo grupo' })
  await dialog.getByRole('button', { name: 'Continuar' }).click()
  await dialog.getByText('Escribe el nombre del grupo').waitFor()
  await dialog.getByLabel('Nombre del grupo').fill('Madrugadores')
  await dialog.getByRole('button', { name: 'Continuar' }).click()
  await dialog.getByText(/^\d+ personas$/).waitFor()
  await dialog.getByRole('button', { name: 'Continuar' }).click()
  await dialog.getByLabel('Todo el equipo y los clientes').check()
  await dialog.getByRole('button', { name: 'Crear el grupo' }).click()

  // The new group is opened automatically.
  const feed = trainer.getByRole('log', { name: 'Madrugadores' })
  const composer = trainer.getByRole('textbox', { name: 'Escribe aquí…' })
  await composer.fill('¿Quién se apunta a las 7?')
  await composer.press('Enter')
  await feed.getByText('¿Quién se apunta a las 7?').waitFor()

  const phone = await system.visit('/mis-grupos', { as: 'client', phone: true })
  const card = phone.getByRole('link', { name: /Madrugadores/ })
  await card.getByText('Hay publicaciones nuevas').waitFor()
  await card.click()
  const ownFeed = phone.getByRole('log', { name: 'Madrugadores' })
  await ownFeed.getByText('Laura Moreno Gil').waitFor()
  const react = ownFeed.getByRole('button', { name: 'Reaccionar' })
  await react.click()
  await phone.getByRole('button', { name: 'Me encanta' }).click()
  await feed.getByRole('button', { name: 'Reacciones: 1 ❤️' }).click()
  expect(await react.evaluate(button => button === document.activeElement)).toBe(true)
  await trainer.getByRole('dialog', { name: 'Reacciones' }).getByText('María García').waitFor()
  await trainer.keyboard.press('Escape')

  const answer = phone.getByRole('textbox', { name: 'Escribe aquí…' })
  await answer.fill('¡Yo!')
  await answer.press('Enter')
  await answer.pressSequentially('Y mi hermana')
  await phone.getByRole('button', { name: 'Enviar' }).click()
  await feed.getByText('¡Yo!\nY mi hermana').waitFor()
  await phone.getByRole('button', { name: 'Volver' }).first().click()
  await card.waitFor()
  expect(await card.getByText('Hay publicaciones nuevas').count()).toBe(0)
})

it('a trainer reads a group while posts are added, keeps the position, and finds the typed text of each group', async () => {
  const trainer = await system.visit('/clientes/grupos', { as: 'professional' })
  const open = (name: string) => trainer.locator('.groupCard', { hasText: name }).click()
  await open(GROUP)
  const feed = trainer.getByRole('log', { name: GROUP })
  const posts = feed.locator('.chat-message')
  await expect.poll(() => posts.count()).toBe(30)
  // Another user writes a post while the reader has scrolled up.
  await feed.evaluate(list => list.scrollTo({ top: 700 }))
  const read = await posts.nth(9).elementHandle()
  const placeBefore = (await read!.boundingBox())!.y
  const phone = await system.visit('/mis-grupos/sampleGroupAll', { as: 'client', phone: true })
  await phone.getByRole('textbox', { name: 'Escribe aquí…' }).fill('Ya estoy en casa')
  await phone.getByRole('button', { name: 'Enviar' }).click()
  await feed.getByText('Ya estoy en casa').waitFor({ state: 'attached' })
  await expect.poll(async () => Math.abs((await read!.boundingBox())!.y - placeBefore)).toBeLessThan(2)

  const first = await posts.first().elementHandle()
  await feed.evaluate(list => list.scrollTo({ top: 0 }))
  await expect.poll(() => posts.count()).toBeGreaterThan(30)
  const place = async () => (await first!.boundingBox())!.y - (await feed.boundingBox())!.y
  await expect.poll(place).toBeGreaterThanOrEqual(0)
  expect(await place()).toBeLessThan(120)

  const composer = trainer.getByRole('textbox', { name: 'Escribe aquí…' })
  await composer.fill('A medias')
  await open('Entrenamos en el parque')
  expect(await composer.inputValue()).toBe('')
  await open(GROUP)
  expect(await composer.inputValue()).toBe('A medias')
})

it('a trainer deletes a group on a phone, and returns to the list of groups', async () => {
  const page = await system.visit('/clientes/grupos', { as: 'professional', phone: true })
  const card = page.locator('.groupCard', { hasText: 'Entrenamos en el parque' })
  await card.click()
  await page.getByRole('button', { name: 'Eliminar el grupo' }).click()
  await page.getByRole('alertdialog').getByRole('button').last().click()
  await page.getByText('El grupo se ha eliminado').waitFor()
  await page.waitForURL('**/clientes/grupos')
  await page.locator('.groupCard').first().waitFor()
  expect(await card.count()).toBe(0)
})
