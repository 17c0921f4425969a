import type { Locator, Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { COLLABORATORS, PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { closeNotice } from './notice'
import { answer } from './questions'
import { startSystem } from './system'

const { address, visit, refuse } = startSystem()

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
const entry = (page: Page, title: string) => page.locator('.agenda-entry', { hasText: title }).first()

const heightOfHour = (page: Page) =>
  page
    .locator('.calendar-sheet [data-time="00:00:00"]')
    .last()
    .evaluate(line => line.getBoundingClientRect().height * 2)

/** Drags an entry by a number of columns and hours. `from: 'end'` drags its lower edge, which changes the duration. */
const drag = async (
  page: Page,
  target: Locator,
  days: number,
  hours: number,
  from: 'top' | 'end' = 'top',
) => {
  // Scrolls to the entry, and waits until it no longer moves.
  await target.hover()
  const column = (await page.locator('.calendar-sheet [data-date]').nth(1).boundingBox())!
  const box = (await target.boundingBox())!
  const [x, y] = [box.x + box.width / 2, from === 'top' ? box.y + 10 : box.y + box.height - 2]
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x + 5, y + 5)
  await page.mouse.move(x + days * column.width, y + hours * (await heightOfHour(page)), { steps: 8 })
  await page.mouse.up()
}

it('a trainer drags a session to another time, makes a series longer, and clears a range of hours', async () => {
  const page = await visit('/agenda', { as: 'professional' })
  const first = entry(page, 'Valoración inicial')
  await drag(page, first, 1, 1)
  await page.getByText('De 11:00 a 12:00').waitFor()
  await press(page, 'Cancelar')
  await first.getByText('10:00–11:00').waitFor()

  await drag(page, first, 1, 1)
  await refuse('editMeetingDate', 'Hoy no')
  await press(page, 'Guardar')
  await page.getByText('Hoy no').waitFor()
  await press(page, 'Guardar')
  await first.getByText('11:00–12:00').waitFor()
  await closeNotice(page, 'La sesión se ha movido.')

  await drag(page, entry(page, 'Fuerza con María'), 0, 0.5, 'end')
  await page.getByText('Esta y las siguientes sesiones de la serie, con una duración de 1h 30 min.').click()
  await press(page, 'Guardar')
  // Past sessions of this week keep their duration. Next week, all sessions of the series are longer.
  const longer = page.locator('.agenda-entry', { hasText: '9:00–10:30' })
  await longer.first().waitFor()
  await press(page, 'Siguiente')
  await expect.poll(() => longer.count()).toBe(2)
  await press(page, 'Hoy')

  await press(page, 'Mi calendario')
  const others = page.getByText('Hannah Brooks')
  await others.click()
  await page.keyboard.press('Escape')
  await others.waitFor({ state: 'hidden' })
  await drag(page, entry(page, 'Recoger a los niños'), -1, 0)
  await page.getByText('Solo puede cambiarlo su responsable.').waitFor()

  await first.scrollIntoViewIfNeeded()
  const box = (await first.boundingBox())!
  const besideIt = box.x + box.width + 5
  await page.mouse.move(besideIt, box.y + 5)
  await page.mouse.down()
  await page.mouse.move(besideIt, box.y + (await heightOfHour(page)), { steps: 5 })
  await page.mouse.up()
  await press(page, 'Vaciar')
  await page.getByText(/Se eliminará lo que empieza entre .*«[^»]+»\./).waitFor()
  // A client books an hour in the same period while the question is open.
  const { _id, ...session } = db.LiveSessions.find({ title: 'Valoración inicial' }).at(-1)!
  const booked = transaction(() => db.LiveSessions.insert({ ...session, title: 'Recién reservada' }))
  await entry(page, 'Recién reservada').waitFor()
  await answer(page, 'Eliminar')
  await first.waitFor({ state: 'detached' })
  expect([_id, booked].map(id => db.LiveSessions.findOne(id)!.removed)).toEqual([true, false])
})

it('a trainer lists a day on a phone, filters all views, and adds a session for all clients but one', async () => {
  const page = await visit('/agenda', { as: 'professional', phone: true })
  await entry(page, 'HIIT').getByText('18:00–19:00').waitFor()
  await entry(page, 'HIIT').tap()
  await page.getByRole('dialog').getByText('Reunión de equipo').tap()
  await page
    .getByText(/08:30–09:00/)
    .last()
    .waitFor()
  await page.getByRole('button', { name: 'Cerrar' }).last().tap()

  const middleOf = async (name: string) => {
    const { y, height } = (await page.getByRole('button', { name, exact: true }).boundingBox())!
    return y + height / 2
  }
  expect(await middleOf('Filtros'), 'both buttons are in one row').toBeCloseTo(await middleOf('Hoy'), -1)
  await page.getByRole('button', { name: 'Filtros' }).tap()
  await page.getByText('Reuniones', { exact: true }).tap()
  await press(page, 'Aplicar los filtros')
  for (const view of ['Semana', 'Mes', 'Lista']) {
    await page.getByLabel('Vista').selectOption(view)
    await page.locator('.calendar-sheet').getByText('Reun').first().waitFor()
    expect(await page.locator('.calendar-sheet').getByText('HIIT').count()).toBe(0)
  }

  await page.goto(address('/agenda/sesiones'))
  await page
    .getByRole('button', { name: /HIIT en grupo.*8\/8.*Completa/s })
    .first()
    .waitFor()
  await press(page, 'Nueva sesión')
  await page.getByLabel('Título').fill('Fiesta de fin de curso')
  await page.getByRole('combobox', { name: 'Tipo de sesión' }).click()
  await page.getByRole('option', { name: 'Yoga' }).click()
  await page.getByText('Por etiquetas').click()
  await page.getByLabel('Etiquetas', { exact: true }).click()
  await page.getByRole('option', { name: 'embarazo y posparto' }).click()
  await page.keyboard.press('Escape')
  const tagged = Number(/\d+/.exec(await page.getByText(/^Participan: /).innerText()))
  await page
    .getByRole('button', { name: /^Quitar / })
    .last()
    .click()
  await page.getByText(`Participan: ${tagged - 1}`).waitFor()

  const allClients = page.getByRole('checkbox', { name: /^Todos los clientes \(/ })
  const count = Number(/\d+/.exec(await allClients.locator('..').innerText()))
  await allClients.click()
  await page.getByRole('checkbox', { name: 'Alba Serrano' }).click()
  await press(page, 'Añadir')
  await page.getByText('en el calendario de los clientes.').waitFor()
  const newSession = page.getByRole('button', { name: /Fiesta de fin de curso/ })
  await newSession.waitFor()
  expect(await newSession.innerText()).toContain(String(count - 1))
})

it('a team member adds a session after losing the permission, and sees the reason at the field', async () => {
  const page = await visit('/agenda/sesiones', { as: 'collaborator' })
  await press(page, 'Nueva sesión')
  await page.getByLabel('Título').fill('Sin permiso')
  await page.getByRole('combobox', { name: 'Tipo de sesión' }).click()
  await page.getByRole('option', { name: 'Yoga' }).click()
  const permit = (accessSessions: boolean) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) => (preferences!.colab = { accessSessions })),
    )
  permit(false)
  await press(page, 'Añadir')
  await page.locator('#formSession .field-error', { hasText: /permiso/ }).waitFor({ timeout: 8000 })

  permit(true)
  const form = await visit('/agenda/crear/session', { as: 'collaborator' })
  await form.getByLabel('Título').fill('Sin permiso')
  await form.getByRole('combobox', { name: 'Tipo de sesión' }).click()
  await form.getByRole('option', { name: 'Yoga' }).click()
  await press(form, 'Continuar')
  await press(form, 'Continuar')
  await press(form, 'Revisar')
  permit(false)
  await press(form, 'Guardar en la agenda')
  await form.locator('.field-error', { hasText: /permiso/ }).waitFor()
  await form.getByRole('dialog').waitFor({ state: 'hidden' })

  // Without the permission, team members can still edit their sessions, but not open them to more clients.
  for (const isPublic of [true, false]) {
    const { _id } = db.LiveSessions.findOne({ owner: COLLABORATORS[0], public: isPublic || { $ne: true } })!
    const edit = await visit(`/agenda/crear/edit?liveSession=${_id}`, { as: 'collaborator' })
    await press(edit, 'Continuar')
    await press(edit, 'Continuar')
    expect(await edit.getByRole('radio', { name: 'Todos los clientes' }).isEnabled()).toBe(isPublic)
  }
})

/** Whether the list shows the first day with items, counted from today. Also true if there is no such day. */
const isTodayInSight = (page: Page) =>
  page.evaluate(() => {
    const today = new Date(Date.now() - new Date().getTimezoneOffset() * 60_000).toISOString().slice(0, 10)
    const headings = [...document.querySelectorAll<HTMLElement>('.calendar-list-day')]
    const next = headings.find(({ dataset }) => dataset.date! >= today)
    const { bottom } = document.querySelector('.calendar-sheet')!.getBoundingClientRect()
    return headings.length > 0 && (!next || next.getBoundingClientRect().bottom < bottom)
  })

it('a trainer returns to today in the list, and moves a session and a meeting on a phone without dragging', async () => {
  const page = await visit('/agenda', { as: 'professional', phone: true })
  const clientsToldText = page.getByText('Los clientes que han reservado recibirán un aviso.')
  const moveToNextMonth = async (title: string, button: string) => {
    await page.locator('.calendar-sheet').getByText(title).first().tap()
    await page.getByRole('button', { name: `${button}: ${title}` }).tap()
    await page.getByRole('button', { name: 'Mes siguiente' }).tap()
    await page.getByText('15', { exact: true }).last().tap()
    await page.getByText('15/').waitFor()
  }
  await page.getByLabel('Vista').selectOption('Lista')
  await press(page, 'Siguiente')
  await moveToNextMonth('HIIT en grupo', 'Mover sesión')
  await clientsToldText.waitFor()
  await press(page, 'Cancelar')
  await press(page, 'Cerrar')
  await press(page, 'Hoy')
  await expect.poll(() => isTodayInSight(page)).toBe(true)
  await moveToNextMonth('Reunión de equipo', 'Mover reunión')
  expect(await clientsToldText.count()).toBe(0)
  await page.getByLabel('Empieza').fill('11:15')
  await press(page, 'Guardar')
  await page.getByText(/, 15 .* 11:15–11:45/).waitFor()
})
