import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { plannedIn } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { closeNotice } from './notice'
import { answer } from './questions'
import { delayCalls } from './slowConnection'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
const row = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name })
const choose = async (page: Page, name: string, action: string) => {
  await row(page, name).getByRole('button', { name: 'Acciones' }).click()
  await page.getByRole('menuitem', { name: action }).click()
}
const onCalendar = (page: Page, title: string) => page.locator('.client-entry', { hasText: title })

it('a trainer builds a program, continues its draft, and assigns it to all clients but one', async () => {
  const page = await visit('/biblioteca/programas/new', { as: 'professional' })
  await page.getByLabel('Nombre').fill('Vuelta al cole')
  await press(page, 'Añadir al día 3')
  await page.getByText('Cardio', { exact: true }).click()
  await page.getByLabel('Objetivo').fill('5 km')
  await press(page, 'Añadir')
  await page.getByRole('button', { name: 'Correr 5 km' }).waitFor()
  await press(page, 'Duplicar la semana 1')
  await closeNotice(page, 'La copia es la semana 2.')

  await page.getByLabel('Descripción').fill('Dos semanas')
  await press(page, 'Volver')
  await page.getByText('¿Quieres seguir con «Vuelta al cole»?').waitFor()
  await page.keyboard.press('Escape')
  await page.reload()
  await press(page, 'Continuar')
  await page.getByRole('heading', { name: 'Semana 2' }).waitFor()
  expect(await page.getByRole('button', { name: 'Correr 5 km' }).count()).toBe(2)

  await refuse('addProgramPrivate', 'Ahora no')
  await press(page, 'Crear')
  await page.getByText('Ahora no').waitFor()
  expect(await page.getByLabel('Descripción').inputValue()).toBe('Dos semanas')
  await press(page, 'Crear')
  await page.getByText('El programa está en tu biblioteca.').waitFor()

  await row(page, 'Vuelta al cole').getByRole('button', { name: 'Asignar a clientes' }).click()
  await page.getByLabel(/^Todos los clientes/).check()
  await page.getByLabel('Alba Serrano').uncheck()
  const count = await page.getByRole('dialog').getByRole('status').innerText()
  await press(page, 'Asignar')
  const question = page.getByRole('alertdialog', { name: '¿Asignar «Vuelta al cole»?' })
  expect(await question.innerText()).toMatch(new RegExp(`${count}: .+ y \\d+ más`))
  await question.getByRole('button', { name: 'Asignar' }).click()
  await page.getByText('¡Hecho!').waitFor()
  await page.getByText('Álvaro Muñoz ya ha pagado su plan y espera a que empieces.').waitFor()
  await answer(page, 'Volver')

  await choose(page, 'Vuelta al cole', 'Quitar a clientes')
  await page.getByLabel('¿Desde qué día?').fill('01/01/2026')
  await page.keyboard.press('Enter')
  await page.getByText(`Todos los que lo tienen (${parseInt(count)})`).waitFor()

  const phone = await visit('/calendario', { as: 'client', phone: true })
  await phone.getByRole('button', { name: 'Vuelta al cole' }).click()
  await phone.getByRole('dialog', { name: 'Vuelta al cole' }).getByText('5 km').first().waitFor()
})

it('a trainer changes a program only in the library, then also for its clients, and removes it from one calendar', async () => {
  const page = await visit('/biblioteca/programas/sampleProgramStrength', { as: 'professional' })
  const name = page.getByLabel('Nombre')
  await name.fill('Otra cosa')
  // Drafts are saved after a pause in typing.
  await page.waitForTimeout(600)
  await page.reload()
  expect(await name.inputValue()).toBe('Otra cosa')
  await press(page, 'Volver a lo guardado')
  await press(page, 'Descartar')
  await expect.poll(() => name.inputValue()).toBe('Fuerza desde cero')

  await press(page, 'Añadir al día 27')
  await page.getByText('Cardio', { exact: true }).click()
  await page.getByRole('combobox', { name: 'Actividad' }).selectOption('Otro')
  await page.getByLabel('¿Cuál?').fill('Patinar')
  await press(page, 'Añadir')
  await page.getByText('Patinar').waitFor()
  await press(page, 'Guardar')
  await page.getByText('1 cliente: Íñigo Etxeberria').waitFor()
  await answer(page, 'Solo en la biblioteca')
  await page.getByText('La versión nueva está en la biblioteca.').waitFor()
  const planned = () => db.CalEvents.find({ title: 'Patinar' }).length
  expect(planned()).toBe(0)
  await choose(page, 'Fuerza desde cero', 'Editar')
  await press(page, 'Guardar')
  await answer(page, 'Para ellos también')
  await page.getByText('tienen la versión nueva desde hoy').waitFor()
  expect(planned()).toBe(1)

  const call = db.CalEvents.findOne({ clientId: 'sampleClient04', title: 'Videollamada de bienvenida' })!
  transaction(() => db.CalEvents.change(call._id, event => void Object.assign(event, plannedIn(3))))
  await page.goto(page.url().replace(/biblioteca.*/, 'clientes/sampleClient04/planificacion'))
  await press(page, 'De programas')
  await onCalendar(page, 'Fuerza desde cero').first().click()
  await press(page, 'Quitar del calendario')
  await page.getByText(/pierde su plaza: \d.*Se lo diremos por correo/).waitFor()
  await answer(page, 'Quitar')
  await page.getByText('El programa ya no está en el calendario.').waitFor()
  await expect.poll(() => onCalendar(page, 'Pierna A').count()).toBe(0)
})

it('a trainer types while a program is being saved, and is asked before the page closes', async () => {
  const page = await visit('/biblioteca/programas', { as: 'professional' })
  await delayCalls(page, 'updateProgram')
  await page.goto(`${page.url()}/sampleProgramRunning`)
  const name = page.getByLabel('Nombre')
  await name.fill('De 0 a 5')
  await name.press('Enter')
  await page.locator('[aria-busy="true"]').first().waitFor()
  await name.pressSequentially(' km')
  await page.getByText('¿Descartar los cambios?').waitFor()
  await answer(page, 'Seguir aquí')
  expect(await name.inputValue()).toBe('De 0 a 5 km')
  expect(db.Programs.findOne('sampleProgramRunning')!.name).toBe('De 0 a 5')
})
