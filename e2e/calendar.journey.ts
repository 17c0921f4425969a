import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { updateCalendars } from '../server/areas/agenda/participants'
import { db, transaction } from '../server/store/store'
import { closeNotice } from './notice'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, refuse, setClock } = startSystem()

/** The calendar of a client who follows no program, so that the coming weeks are empty. */
const CALENDAR = '/clientes/sampleClient06/planificacion'
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
const dayCell = (page: Page, date: string) => page.locator(`.calendar-sheet [data-date="${date}"]`).first()
const entries = (page: Page, title: string) => page.locator('.client-entry', { hasText: title })
/**
 * Selects all days of the month except the first week, which may contain past days, and clicks the button that deletes
 * their items.
 */
const clearMonth = async (page: Page) => {
  const days = page.locator('.calendar-sheet [data-date]')
  const corner = { position: { x: 20, y: 20 } }
  await days.nth(7).hover(corner)
  await page.mouse.down()
  await days.last().hover(corner)
  await page.mouse.up()
  await press(page, 'Eliminar estos días')
}
/** Moves one date of a weekly session to the 15th of the next month. Its series may end in this month. */
const moveToNextMonth = (title: string, participants: string) =>
  transaction(() => {
    const today = new Date()
    const { _id } = db.LiveSessions.findOne({ title, participants, date: { $gt: today } })!
    const date = new Date(today.getFullYear(), today.getMonth() + 1, 15, 18)
    db.LiveSessions.change(_id, session => void Object.assign(session, { date }))
    updateCalendars(_id)
  })

it('a trainer plans a weekly task, moves and edits one of its dates, and deletes a range of days', async () => {
  await setClock('2032-03-01T09:00:00Z')
  const page = await visit(CALENDAR, { as: 'professional' })
  await page.clock.install({ time: new Date('2032-03-01T09:00:00Z') })
  await page.goto(page.url())
  await dayCell(page, '2032-03-08').click({ position: { x: 60, y: 60 } })
  await page.getByText('Cardio', { exact: true }).click()
  await page.getByLabel('Objetivo').fill('5 km')
  await page.getByText('Sí', { exact: true }).click()
  await page.getByLabel('Número de semanas').fill('3')

  await refuse('addEventsOnDays', 'Hoy no')
  await press(page, 'Añadir')
  await page.getByText('Hoy no').waitFor()
  expect(await entries(page, 'Correr').count()).toBe(0)
  await press(page, 'Añadir')
  await page.getByText('Ya está en el calendario del cliente.').waitFor()
  await page.getByText('Su servicio no ha empezado').waitFor()
  await answer(page, 'Volver')
  await expect.poll(() => entries(page, 'Correr').count()).toBe(3)

  await entries(page, 'Correr').first().click()
  await press(page, 'Cambiar la fecha')
  await page.getByRole('textbox', { name: 'Fecha' }).fill('10/03/2032')
  await press(page, 'Guardar')
  await page.getByText('La actividad ha cambiado de día.').waitFor()
  await entries(page, 'Correr').first().click()
  await expect.poll(() => page.locator('.event-date').innerText()).toContain('10/03/2032')
  await press(page, 'Editar')
  await page.getByRole('combobox', { name: 'Actividad' }).selectOption('Otro')
  await page.getByLabel('¿Cuál?').fill('Patinar')
  await press(page, 'Guardar')
  await page.getByText('Los cambios están guardados.').waitFor()
  await entries(page, 'Patinar').waitFor()

  const [first, last] = [dayCell(page, '2032-03-09'), dayCell(page, '2032-03-16')]
  const clearDays = async () => {
    await first.hover({ position: { x: 20, y: 70 } })
    await page.mouse.down()
    await last.hover({ position: { x: 20, y: 70 } })
    await page.mouse.up()
    await press(page, 'Eliminar estos días')
  }
  await press(page, 'Nutrición')
  await clearDays()
  await page.getByText('No hay nada que puedas eliminar entre el 09/03/2032 y el 16/03/2032.').waitFor()
  await page.keyboard.press('Escape')
  await press(page, 'Nutrición')
  await clearDays()
  await page.getByText('Actividades planificadas del 09/03/2032 al 16/03/2032: 2.').waitFor()
  await answer(page, 'Eliminar')
  await expect.poll(() => entries(page, 'Correr').count()).toBe(1)
  await expect.poll(() => entries(page, 'Patinar').count()).toBe(0)
})

it('a trainer moves a planned message into the past, and has to choose another time', async () => {
  const now = '2032-03-03T09:00:00Z'
  await setClock(now)
  const page = await visit(CALENDAR, { as: 'professional' })
  await page.clock.install({ time: new Date(now) })
  await page.goto(page.url())
  await dayCell(page, '2032-03-03').click({ position: { x: 60, y: 60 } })
  await page.getByText('Mensaje', { exact: true }).click()
  const hour = page.getByRole('combobox', { name: 'hora' })
  await hour.selectOption('20:00')
  await page.getByRole('textbox', { name: 'Mensaje' }).fill('¿Cómo ha ido?')
  await press(page, 'Añadir')
  await entries(page, 'Mensaje').click()
  await press(page, 'Editar')
  await hour.selectOption('09:00')
  await press(page, 'Guardar')
  await page.getByText('Ese momento ya ha pasado: elige otro.').waitFor()
  await hour.selectOption('21:00')
  await press(page, 'Guardar')
  await page.getByText('Los cambios están guardados.').waitFor()
})

it('a trainer edits several workouts in turn, and a double click deletes no completed ones', async () => {
  await setClock(null)
  const page = await visit('/clientes/sampleClient01/planificacion', {
    as: 'professional',
    normalSpeed: true,
  })
  await entries(page, 'Pierna A').first().waitFor()
  if (new Date().getDate() > 15) await press(page, 'Siguiente')
  for (const name of ['Pierna A', 'Torso y core', 'Pierna A']) {
    await entries(page, name).last().click()
    await press(page, 'Editar')
    await expect.poll(() => page.getByLabel('Nombre').inputValue()).toBe(name)
    await press(page, 'Cancelar')
    await press(page, 'Cerrar')
  }

  await press(page, 'Anterior')
  await entries(page, 'Pierna A').first().waitFor()
  await clearMonth(page)
  await page.getByRole('alertdialog').getByRole('button', { name: 'Eliminar' }).dblclick()
  await page.getByText('¿También las completadas?').waitFor()
  await press(page, 'Solo las pendientes')
  await page.getByText('Eliminado').waitFor()
  expect(await entries(page, 'Pierna A').count()).toBeGreaterThan(0)
})

it('a team member taps a day of the calendar on a phone, and opens an item from its list', async () => {
  const page = await visit('/clientes/sampleClient01/planificacion', { as: 'collaborator', phone: true })
  const { x, y } = (await page.locator('.day-mark', { hasText: 'Pierna A' }).first().boundingBox())!
  await page.touchscreen.tap(x, y)
  await page.getByRole('list', { name: 'Actividades del día' }).waitFor()
  await page.getByRole('dialog').getByText('Pierna A').tap()
  await page.getByText('Calienta cinco minutos en la bicicleta').waitFor()
})

it('a trainer sees the days of a week in their columns, although some of them are shaded', async () => {
  transaction(() =>
    db.Clients.change('sampleClient06', ({ subscriptionData }) => {
      subscriptionData.archivedAt = new Date('2032-03-10T12:00:00Z')
    }),
  )
  const page = await visit(CALENDAR, { as: 'professional', phone: true })
  await page.clock.install({ time: new Date('2032-03-01T09:00:00Z') })
  await page.goto(page.url())
  await page.locator('.month-shade').first().waitFor({ state: 'attached' })
  const week = [
    '2032-03-08',
    '2032-03-09',
    '2032-03-10',
    '2032-03-11',
    '2032-03-12',
    '2032-03-13',
    '2032-03-14',
  ]
  const boxes = await Promise.all(week.map(date => dayCell(page, date).boundingBox()))
  const { x, width } = boxes[0]!
  expect(boxes.map(box => Math.round((box!.x - x) / width))).toEqual([0, 1, 2, 3, 4, 5, 6])
})

it('a trainer deletes or moves a session, is told who loses a place or gets no mail, and returns to the same month', async () => {
  await setClock(null)
  transaction(() => db.Clients.change('sampleClient08', ({ personalData }) => void delete personalData.email))
  moveToNextMonth('HIIT en grupo', 'sampleClient08')
  const page = await visit('/clientes/sampleClient08/planificacion', { as: 'professional' })
  await press(page, 'Siguiente')
  const month = page.locator('.calendar-title')
  const name = await month.innerText()
  await entries(page, 'HIIT en grupo').last().click()
  await page.getByRole('dialog').getByText('Participantes').waitFor()
  await press(page, 'Eliminar')
  await page.getByText(/perderá su plaza.*Avisa tú a quien no recibe nuestros correos/).waitFor()
  await answer(page, 'Volver')
  await press(page, 'Editar')
  await page.getByLabel('Título').waitFor()
  await page.goBack()
  await entries(page, 'HIIT en grupo').first().waitFor()
  expect(await month.innerText()).toBe(name)
  await clearMonth(page)
  await page.getByText(/pierde su plaza: \d.*Avisa tú/).waitFor()
  await answer(page, 'Volver')

  await press(page, 'Crear evento')
  await page.getByText('Sesión', { exact: true }).click()
  await page.getByRole('combobox', { name: 'Tipo de sesión' }).click()
  await page.getByRole('option', { name: 'Yoga' }).click()
  await page.getByRole('textbox', { name: 'Fecha' }).fill('01/02/2100')
  await press(page, 'Añadir')
  await page.getByText('Avisa tú a quien no recibe nuestros correos').waitFor()
  await entries(page, 'Yoga').click()
  await press(page, 'Cambiar la fecha')
  await page.getByRole('textbox', { name: 'Fecha' }).fill('01/03/2100')
  await page.keyboard.press('Tab')
  await page.getByText('Los clientes que han reservado recibirán un aviso.').waitFor()
  await press(page, 'Guardar')
  await closeNotice(page, 'Avisa tú a quien no recibe nuestros correos')
  await entries(page, 'Yoga').click()
  await press(page, 'Cambiar la fecha')
  await page.getByRole('textbox', { name: 'Fecha' }).fill('01/02/2020')
  await press(page, 'Guardar')
  await page.getByText('Avisa tú a quien no recibe nuestros correos').waitFor()
})

it('a trainer deletes the items of a month, and sessions that have begun meanwhile stay', async () => {
  moveToNextMonth('Fuerza con María', 'sampleClient01')
  const page = await visit('/clientes/sampleClient01/planificacion', { as: 'professional' })
  await press(page, 'Siguiente')
  const sessions = entries(page, 'Fuerza con María')
  await sessions.first().waitFor()
  const count = await sessions.count()
  const later = new Date(Date.now() + 70 * 24 * 3_600_000)
  await setClock(later.toISOString())
  await clearMonth(page)
  await page.getByText('Las sesiones que ya han empezado se quedan.').waitFor()
  await answer(page, 'Eliminar')
  await page.getByText('Eliminado').waitFor()
  expect(await sessions.count()).toBe(count)

  await page.clock.setFixedTime(later)
  await sessions.first().click()
  await page.getByRole('button', { name: 'Editar', exact: true }).waitFor()
  expect(await page.locator('#deleteBtn').count()).toBe(0)
})
