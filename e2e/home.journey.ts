import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { CLIENT, daysFromNow, plannedIn } from '../server/demo/core'
import { settings } from '../server/settings'
import { db, transaction } from '../server/store/store'
import { addPlan } from '../server/testingPlans'
import type { Automation } from '@/both/contract/automations'
import { dayOf, today } from '@/core/helpers/days'
import { answer } from './questions'
import { delayCalls } from './slowConnection'
import { startSystem } from './system'

// The settings are written into the pages when these are opened for the first time.
Object.assign(settings, { websiteSubdomain: 'demo', websiteURL: 'https://example.com/moreno' })
const system = startSystem()
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
const TODAY = { $gte: daysFromNow(0), $lt: daysFromNow(1) }
/** Deletes the client's items of the first day of this month, and returns this day. */
const emptyDay = () => {
  const day = `${today().slice(0, 8)}01`
  transaction(() => {
    for (const table of [db.CalEvents, db.CalEventsNutrition])
      for (const { _id, date } of table.find({ clientId: CLIENT })) if (dayOf(date) === day) table.remove(_id)
  })
  return day
}
const pathOf = (page: Page) => new URL(page.url()).pathname

it('a client starts the workout of the day, leaves it offline, and continues it later', async () => {
  const open = { clientId: CLIENT, type: 'workout', completed: false } as const
  const { _id } =
    db.CalEvents.findOne({ ...open, date: TODAY }) ??
    db.CalEvents.findOne({ ...open, date: { $gte: daysFromNow(1) } })!
  // Deletes the other open tasks of today, because the home page offers to start the first open task.
  transaction(() => {
    for (const other of db.CalEvents.find({ clientId: CLIENT, completed: false, date: TODAY }))
      db.CalEvents.change(other._id, event => (event.removed = true))
    db.CalEvents.change(_id, event => Object.assign(event, plannedIn(0), { removed: false }))
  })
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  await press(page, 'Empezar')
  await page
    .getByLabel(/^Reps, Serie 1/)
    .first()
    .fill('9')
  await system.stopServerDuring(async () => {
    await page.getByText('Sin conexión').waitFor()
    await press(page, 'Volver')
    await press(page, 'Salir')
    await page.getByText('A medias').waitFor()
  })

  await page.locator('article', { hasText: 'A medias' }).locator('h3 button').click()
  await page.getByText('Tienes un entrenamiento a medias').waitFor()
  await page.keyboard.press('Escape')
  expect(pathOf(page), 'the closed question starts nothing').toBe('/inicio')
  await press(page, 'Continuar')
  await page.waitForURL(url => url.searchParams.get('event') === _id)
  expect(
    await page
      .getByLabel(/^Reps, Serie 1/)
      .first()
      .inputValue(),
  ).toBe('9')
})

it('a client records an activity on an empty day, which is sent once there is a connection, and deletes it', async () => {
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  await press(page, 'Más acciones')
  const day = emptyDay()
  await page.getByRole('link', { name: 'Ver el calendario' }).click()
  // Only screen readers read the texts of the marks.
  await page.locator('.marks', { hasText: 'Nutrición: Los demás días' }).first().waitFor()
  await page.locator(`.calendar-sheet [data-date="${day}"]`).first().click()
  await page.waitForURL(url => url.searchParams.get('date') === day)
  await press(page, 'Guardar')
  await page.getByText('Escribe qué has hecho.').waitFor()
  await page.getByLabel('¿Qué has hecho?').fill('Escalada en el rocódromo')
  await page.getByRole('radio', { name: '9' }).check({ force: true })

  await system.refuse('addEventToClient', 'Ahora no se puede guardar.')
  await press(page, 'Guardar')
  await page.getByText('Ahora no se puede guardar.').waitFor()
  expect(await page.getByRole('radio', { name: '9' }).isChecked()).toBe(true)
  await page.context().setOffline(true)
  await press(page, 'Guardar')
  await page.waitForURL(/\/inicio$/)
  const waiting = page
    .locator('article', { hasText: 'Escalada en el rocódromo' })
    .getByText('Esperando conexión')
  await waiting.waitFor()
  await page.context().setOffline(false)
  await waiting.waitFor({ state: 'detached' })
  const own = page.getByRole('button', { name: 'Escalada en el rocódromo' })
  if (day < today()) await page.getByRole('link', { name: 'Anteriores' }).click()
  await expect.poll(() => page.mouse.wheel(0, 3000).then(() => own.isVisible())).toBe(true)
  await own.click()
  await page.getByText('9 / 10').waitFor()

  await press(page, 'Eliminar la actividad')
  await answer(page, 'Eliminar')
  await page.waitForURL(/\/inicio$/)
  await own.waitFor({ state: 'detached' })
})

it('a client sees all items of a day that fit into the month, sessions first', async () => {
  const page = await system.visit('/calendario', { as: 'client' })
  await page.getByText('Fuerza con María').first().waitFor()
  const faults = await page.locator('.month-column').evaluateAll(columns =>
    columns.flatMap(column => {
      const items = [...column.querySelectorAll<HTMLElement>('.month-entry')]
      const [week, last] = [column.closest('.month-week')!, items.at(-1)]
      const fits = !!last && last.offsetTop + last.offsetHeight <= week.clientHeight
      const texts = items.map(({ textContent }) => textContent.trim())
      const isLate = texts.findIndex(text => text.includes('Fuerza con María')) > 0
      return isLate || (fits && column.querySelector('.hidden')) ? [texts] : []
    }),
  )
  expect(faults).toEqual([])
})

it('a client and the trainer see the tasks of a day in the order in which they were planned', async () => {
  const titles = ['Soltar', 'Ver la técnica', 'Estirar']
  const known = db.CalEvents.findOne({ clientId: CLIENT, type: 'cardio', completed: false })!
  transaction(() =>
    titles.forEach((title, at) =>
      db.CalEvents.insert({
        ...known,
        ...plannedIn(0),
        _id: `task ${9 - at}`,
        title,
        type: at === 1 ? 'videoSession' : 'cardio',
        createdAt: new Date(at),
        // The first two tasks belong to a program, which plans its tasks one millisecond apart.
        ...(at < 2 && { idClientProgram: 'program', date: new Date(+plannedIn(0).date + at) }),
      }),
    ),
  )
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  const shown = () => page.getByRole('button', { name: /^(Soltar|Ver la técnica|Estirar)$/ }).allInnerTexts()
  await expect.poll(shown).toEqual(titles)
  await page.goto(system.address('/calendario'))
  await page.locator(`[data-date="${today()}"] button`).click()
  await expect.poll(shown).toEqual(titles)
  for (const [as, path] of [
    ['client', '/calendario'],
    ['professional', `/clientes/${CLIENT}/planificacion`],
  ] as const) {
    const month = (await system.visit(path, { as })).locator('.month-entry .title')
    await expect
      .poll(() => month.filter({ hasText: /^(Soltar|Ver la técnica|Estirar)$/ }).allTextContents())
      .toEqual(titles)
  }
})

it('a client sees a mark at the calendar after the trainer has planned a task, until the home page shows the task', async () => {
  const known = db.CalEvents.findOne({ clientId: CLIENT, type: 'cardio', completed: false })!
  const plan = (title: string) =>
    transaction(() => {
      const { _id: _, ...task } = { ...known, ...plannedIn(0), title, createdAt: new Date() }
      db.CalEvents.insert(task)
    })
  const isMarked = () => !!db.Clients.findOne(CLIENT)!.notifications?.task
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  await expect.poll(isMarked).toBe(false)
  await page.getByRole('link', { name: 'Progreso' }).click()
  await page.waitForURL('**/metricas')
  const mark = page.getByRole('link', { name: 'Calendario' }).getByText('Hay novedades')
  expect(await mark.count()).toBe(0)
  plan('Remar')
  await mark.waitFor()
  await page.getByRole('link', { name: 'Calendario' }).click()
  await page.getByRole('button', { name: 'Remar' }).waitFor()
  await expect.poll(isMarked).toBe(false)

  // The client is looking at the calendar, so no mark appears, not even until the server has answered.
  await delayCalls(page, 'clearTaskMark')
  await page.goto(system.address('/calendario'))
  await page.locator('.marks', { hasText: 'Remar' }).waitFor()
  plan('Nadar')
  await page.locator('.marks', { hasText: 'Nadar' }).waitFor()
  expect([isMarked(), await mark.count()]).toEqual([true, 0])
  await expect.poll(isMarked).toBe(false)
})

it('a client sees the notice about an offered plan only while the plan can be bought', async () => {
  const plan = addPlan()
  const offer = { waitingForOfferedPlan: true, offeredPlans: [{ plan }] }
  transaction(() =>
    db.Clients.change(CLIENT, ({ subscriptionData }) => void Object.assign(subscriptionData, offer)),
  )
  const pages = ['/inicio', '/mi-suscripcion'].map(path => system.visit(path, { as: 'client', phone: true }))
  const notices = (await Promise.all(pages)).map(page => page.getByText('te ha preparado un plan'))
  for (const notice of notices) await notice.waitFor()
  const expiredVoucher: Automation = {
    type: 'sessionsBonus',
    name: 'Uno',
    sessions: '1',
    expirationDate: '2020-01-01',
  }
  transaction(() => db.SubscriptionPlans.change(plan, draft => void (draft.automations = [expiredVoucher])))
  for (const notice of notices) await notice.waitFor({ state: 'hidden' })
})

it('a client opens the website of the business', async () => {
  const page = await system.visit('/mas', { as: 'client', phone: true })
  await page.context().route(settings.websiteURL, route => route.fulfill({ body: 'Moreno' }))
  const [website] = await Promise.all([page.waitForEvent('popup'), press(page, 'Página web')])
  await website.getByText('Moreno').waitFor()
})

it('a client edits the profile, and changes the email for signing in', async () => {
  const page = await system.visit('/mas', { as: 'client', phone: true })
  await page.getByRole('link', { name: /Editar perfil/ }).click()
  const photo = page.getByRole('button', { name: /^Foto.*Cambiar/ }).locator('img')
  const before = await photo.getAttribute('src')
  await page.setInputFiles('input[type=file] >> nth=0', 'public/img/newGroup.png')
  await page.waitForTimeout(1000)
  page.once('dialog', dialog => void dialog.accept())
  await delayCalls(page, 'updateClientAccount')
  await page.reload()
  await page.getByText('Sigues donde lo dejaste').waitFor()
  expect(await photo.getAttribute('src')).not.toBe(before)
  await page.getByLabel('Nombre para los demás').fill('Un nombre mucho más largo de lo que cabe')
  await page.getByText('Como mucho 24 caracteres.').waitFor()
  await page.getByLabel('Nombre para los demás').fill('')
  await page.getByLabel('Idioma').selectOption({ label: 'English' })
  await press(page, 'Guardar')
  await page.getByLabel('Objetivo y observaciones').fill('Subir al Teide')
  await page.getByText('Your profile is up to date.').waitFor()
  await press(page, 'Save')
  await expect.poll(() => db.Clients.findOne(CLIENT)!.personalData.notes).toBe('Subir al Teide')
  await page.reload()
  expect(await page.getByLabel('Display name').inputValue()).toBe('María G.')

  await press(page, 'Change email')
  await page.getByLabel('New email').fill('professional@example.com')
  await page.locator('#confirmChangeEmail').click()
  await page.getByText('There is already an account with this email.').waitFor()
  await page.getByLabel('New email').fill('maria@example.com')
  await page.locator('#confirmChangeEmail').click()
  await page.getByText('We’ve sent a link to maria@example.com').waitFor()
  const [mail] = await system.mails()
  const elsewhere = await system.visit(new URL(mail!.links[0]!).pathname)
  await elsewhere.getByLabel('Contraseña', { exact: true }).fill(system.password)
  await press(elsewhere, 'Confirmar y entrar')
  await elsewhere.getByText('Correo confirmado').waitFor()
  await page.locator('#emailAccount', { hasText: 'maria@example.com' }).waitFor()
  await page.getByRole('button', { name: 'Back' }).click()
  await page.waitForURL('**/mas')
})
