import { readFile } from 'node:fs/promises'
import { expect, it } from 'vitest'
import { PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()
const own = () => db.Professionals.findOne(PROFESSIONAL)!

it('a trainer changes colors, the booking limit and the chat limit, and downloads the team report', async () => {
  const page = await system.visit('/perfil-profesional#myPlatforms', { as: 'professional' })
  const colors = page.locator('#saveTheme')
  await colors.locator('.preset').first().click()
  await colors.getByRole('button', { name: 'Guardar' }).click()
  await expect.poll(() => own().personalData!.colorBackground).toBe('#0EC9FF')
  const brand = () => page.evaluate(() => document.documentElement.style.getPropertyValue('--brand'))
  await expect.poll(async () => (await brand()).toLowerCase()).toBe('#0ec9ff')

  await page.getByRole('link', { name: 'Ajustes', exact: true }).click()
  await page.locator('#limitCancelInput').fill('')
  await page.locator('#saveBookingSince').click()
  await page.getByText('Escribe los minutos del límite.').waitFor()
  await page.locator('#limitCancelInput').fill('90')
  await page.locator('#saveBookingSince').click()
  await expect.poll(() => own().bookingPreferences!.minutesLimitCancel).toBe(90)

  await page.locator('#limitCancelInput').fill('45')
  const groups = page.getByRole('navigation', { name: 'Ajustes' })
  await groups.getByRole('button', { name: 'Chat' }).click()
  await page.locator('#limit_chats_input').fill('12')
  await page.locator('#saveChatPreferenceOne').click()
  await page.getByRole('button', { name: 'Dejarlos como están' }).click()
  await expect
    .poll(() => own().preferences!.chat!.preferencesLimitChat)
    .toEqual({ limitChat: 'true', limitNumChat: 12 })

  await groups.getByRole('button', { name: /Reservas.*sin guardar/ }).click()
  expect(await page.locator('#limitCancelInput').inputValue()).toBe('45')
  await groups.getByRole('button', { name: 'Equipo' }).click()
  const fee = page.getByLabel('Por cuota').first()
  await fee.fill('veinte')
  await page.getByRole('button', { name: 'Descargar informe' }).click()
  await page.getByText('Escribe solo un número').waitFor()
  await fee.fill('20,5')
  await page.getByRole('button', { name: 'Descargar informe' }).click()
  const dialog = page.locator('#selectDatesModal')
  const first = dialog.getByLabel('Primer día')
  await first.fill('01/01/2025')
  await first.press('Tab')
  const arriving = page.waitForEvent('download')
  await dialog.getByRole('button', { name: 'Descargar informe' }).click()
  const file = await arriving
  expect(file.suggestedFilename()).toBe('informeColaborador.csv')
  expect(await readFile(await file.path(), 'utf8')).toMatch(/Diego Navarro;TOTAL;/)
  await dialog.waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: 'Descargar informe' }).click()
  expect(await first.inputValue(), 'the dialog keeps the date for the next download').toBe('01/01/2025')
})

it('a trainer changes the chat limit of all clients, and is asked first if it was changed meanwhile', async () => {
  const page = await system.visit('/perfil-profesional#settings', { as: 'professional' })
  await page.getByRole('button', { name: 'Chat' }).last().click()
  const limit = () => own().preferences!.chat!.preferencesLimitChat!
  await page.locator('#limit_chats_input').fill('30')
  transaction(() =>
    db.Professionals.change(
      PROFESSIONAL,
      ({ preferences }) => void (preferences!.chat!.preferencesLimitChat = { ...limit(), limitNumChat: 20 }),
    ),
  )
  await page.locator('#saveChatPreferenceOne').click()
  await answer(page, 'Cambiarlos todos')
  await page.getByText('Ahora pone: 20').waitFor()
  await answer(page, 'Guardar lo mío')
  await answer(page, 'Cambiarlos todos')
  await expect.poll(() => limit().limitNumChat).toBe(30)
})

it('a trainer connects a meeting account, and adds its room to a session', async () => {
  const page = await system.visit('/perfil-profesional#settings', { as: 'professional' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await press('Conectar Zoom')
  await press('Ir a Zoom')
  await press('Conectar la cuenta')
  const room = await page.getByRole('link', { name: /\/j\// }).innerText()

  await page.goto(system.address('/agenda/sesiones'))
  await press('Nueva sesión')
  await page.getByRole('dialog').getByText('Online', { exact: true }).click()
  await press('Usar mi sala de Zoom')
  expect(await page.getByLabel('Enlace de acceso').inputValue()).toBe(room)
})
