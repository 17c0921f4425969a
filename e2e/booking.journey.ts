import { expect, it } from 'vitest'
import { datesIn } from '@/both/dateForms'
import { CLIENT } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, setClock } = startSystem()
const daysAgo = (days: number) => new Date(Date.now() - days * 24 * 3_600_000)

it('a client books a session with a voucher, sees the participants, and cancels the booking', async () => {
  const page = await visit('/sesion?session=sampleSeries5_2_5', { as: 'client', phone: true })
  await page.getByText('3/6').waitFor()
  await page.getByRole('button', { name: 'Reservar plaza' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByText('Pilates en grupo reducido').click()
  expect(await dialog.getByRole('radio', { name: /\d de \d+ sesiones usadas/ }).count()).toBe(3)
  await dialog.getByRole('button', { name: 'Reservar', exact: true }).click()
  const notice = page.locator('.toast', { hasText: 'La sesión se ha descontado de tu bono «Pilates' })
  const giveBack = page.getByRole('button', { name: 'Cancelar la reserva' })
  const placeOf = async (element: typeof notice) => (await element.boundingBox())!
  await notice.waitFor()
  // Screen readers would read a title with its own role twice.
  expect(await notice.ariaSnapshot()).toContain('paragraph: ¡Plaza reservada! La sesión')
  await expect
    .poll(async () => {
      const { y, height } = await placeOf(notice)
      return (await placeOf(giveBack)).y - y - height
    })
    .toBeGreaterThan(0)

  await page.getByRole('button', { name: 'Participantes: 4/6' }).click()
  await page.getByText('María G.').waitFor()
  await page.goBack()
  await giveBack.click()
  await answer(page, 'Cancelar la reserva')
  await page.getByText('3/6').waitFor()
})

it('a client cancels a booking just after the deadline, and first reads that the voucher is not refunded', async () => {
  const page = await visit('/sesion?session=sampleSeries5_2_5', { as: 'client', phone: true })
  await page.getByRole('button', { name: 'Reservar plaza' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Reservar', exact: true }).click()
  await page.getByRole('button', { name: 'Cancelar la reserva' }).click()
  await page.getByText('la sesión volverá a tu bono').waitFor()
  const { date } = db.LiveSessions.findOne('sampleSeries5_2_5')!
  await setClock(new Date(date.getTime() - 60_000).toISOString())
  await answer(page, 'Cancelar la reserva')
  await page.getByText('la sesión no volverá a tu bono').waitFor()
  await answer(page, 'Cancelar de todos modos')
  await page.getByText('3/6').waitFor()
  await setClock(null)
})

it('a client cancels a booking, and its voucher pays for an earlier session instead of getting the session back', async () => {
  const session = db.LiveSessions.findOne('sampleSeries5_2_5')!
  const client = db.Clients.findOne(CLIENT)!
  const voucher = { id: 'monthly', name: 'Mensual', sessions: '1', renewsSince: daysAgo(30) }
  transaction(() =>
    db.Clients.change(CLIENT, ({ subscriptionData }) => void (subscriptionData.sessionVouchers = [voucher])),
  )
  const page = await visit('/sesion?session=sampleSeries5_2_5', { as: 'client', phone: true })
  await page.getByRole('button', { name: 'Reservar plaza' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Reservar', exact: true }).click()
  await page.getByRole('button', { name: 'Cancelar la reserva' }).click()
  const participantsLog = [{ clientId: CLIENT, canceled: false, awaitsVoucher: true }]
  const held = { ...session, _id: 'held', date: daysAgo(1), participants: [CLIENT], participantsLog }
  transaction(() => void db.LiveSessions.insert(held))
  await answer(page, 'Cancelar la reserva')
  await page.getByText('Tu reserva está cancelada.').waitFor()
  transaction(() => db.Clients.change(CLIENT, draft => Object.assign(draft, client)))
})

it('a client without a voucher joins a waiting list, and reads that the session needs one', async () => {
  const client = db.Clients.findOne(CLIENT)!
  transaction(() =>
    db.Clients.change(CLIENT, ({ subscriptionData }) => void (subscriptionData.sessionVouchers = [])),
  )
  const page = await visit('/sesion?session=sampleSeries1_2_0', { as: 'client', phone: true })
  await page.getByRole('button', { name: 'Avisarme si hay plaza' }).click()
  await page.getByRole('button', { name: 'Dejar de avisarme' }).waitFor()
  await page.getByText('Para reservarla necesitas un bono').waitFor()
  transaction(() => db.Clients.change(CLIENT, draft => Object.assign(draft, client)))
})

it('a client rates the effort of a past session', async () => {
  const page = await visit('/inicio/anteriores', { as: 'client' })
  await page.getByRole('button', { name: 'Fuerza con María' }).first().click()
  await page.getByRole('button', { name: 'Valorar el esfuerzo' }).click()
  await page.getByLabel('Calorías').fill('320')
  await page.getByRole('button', { name: 'Guardar' }).click()
  await page.getByText('¡Enhorabuena!').waitFor()
  await page.goto(new URL('/inicio/anteriores', page.url()).href)
  await page.getByText('320 kcal').waitFor()
})

it('a client finds a session of next week by its day, and returns to the same day', async () => {
  const page = await visit('/mas', { as: 'client', phone: true })
  await page.getByText('Reservar sesiones').click()
  await page.getByText('Por día').click()
  await page.getByRole('button', { name: 'Semana siguiente' }).click()
  await page.getByRole('button', { name: /^Sábado/ }).click()
  const found = page.getByRole('button', { name: 'Pilates' })
  await expect.poll(() => found.count()).toBe(1)
  const timeId = await found.getAttribute('aria-describedby')
  expect(await page.locator(`[id="${timeId}"]`).allTextContents()).toEqual([
    expect.stringContaining('Sábado'),
  ])
  await found.click()
  await page.getByText('Hannah Brooks').waitFor()
  await page.getByRole('button', { name: 'Volver' }).click()
  await page.getByRole('button', { name: 'Pilates' }).waitFor()
  expect(await page.getByRole('button', { name: /^Sábado/ }).getAttribute('aria-pressed')).toBe('true')
  await page.getByRole('tab', { name: 'Mis reservas' }).click()
  await page.getByText('Reservada').first().waitFor()
})

it('a trainer offers hours for appointments, and a client books one', async () => {
  const trainer = await visit('/agenda/citas', { as: 'professional' })
  await trainer.getByRole('button', { name: 'Ofrecer horas' }).click()
  await trainer.getByLabel('Título').fill('Técnica de sentadilla')
  await trainer.getByRole('combobox', { name: 'Tipo de sesión' }).click()
  await trainer.getByRole('option', { name: 'Entrenamiento personal' }).click()
  const remove = trainer.getByRole('button', { name: 'Quitar estas horas: Lunes' })
  await trainer.getByRole('button', { name: 'Añadir horas: Lunes' }).click()
  await trainer.getByLabel('Lunes: Empieza').last().fill('08:30')
  await trainer.getByRole('button', { name: 'Revisar' }).click()
  await trainer.getByText('Hay horas que se solapan').waitFor()
  expect(await trainer.locator('#weekDays [aria-invalid="true"]').count()).toBe(4)
  await remove.last().click()
  expect(await remove.count()).toBe(1)
  await trainer.getByRole('button', { name: 'Revisar' }).click()
  await trainer.getByRole('dialog').getByText('Lun 08:00–09:00').waitFor()
  await trainer.getByRole('button', { name: 'Ofrecer estas horas' }).click()
  await trainer.getByRole('button', { name: 'Acciones: Técnica de sentadilla' }).waitFor()

  const page = await visit('/reservar', { as: 'client', phone: true })
  await page.getByRole('tab', { name: 'Citas' }).click()
  await page.getByRole('button', { name: 'Reservar: Técnica de sentadilla' }).click()
  await page.getByRole('button', { name: 'Semana siguiente' }).click()
  await page.getByRole('button', { name: '08:00–09:00' }).click()
  await page.getByRole('button', { name: '08:00–09:00', pressed: true }).waitFor()
  await page.getByRole('button', { name: 'Reservar', exact: true }).click()
  await page.getByText('¡Cita reservada!').waitFor()
  await page.getByRole('tab', { name: 'Mis reservas' }).click()
  await page.getByRole('button', { name: 'Técnica de sentadilla' }).waitFor()
})

it('a trainer types the same number of days again, and the hours can be booked for that long from today on', async () => {
  const dates = { startDate: daysAgo(25), endDate: daysAgo(-5) }
  transaction(() =>
    db.Appointments.change(
      'sampleOffer1',
      offer => void (offer.date = { type: 'nextDays', days: 30, dates }),
    ),
  )
  const page = await visit('/agenda/citas/crear?edit=sampleOffer1', { as: 'professional' })
  const days = page.getByLabel('Número de días')
  const lastDay = (end: Date) => `Último día: ${datesIn('es').dayInText(end)}`
  await page.getByText(lastDay(dates.endDate)).waitFor()
  await days.fill('')
  await days.fill('30')
  const shownLastDay = await page.getByText(/^Último día: /).innerText()
  await page.getByRole('button', { name: 'Revisar' }).click()
  await page.getByRole('button', { name: 'Ofrecer estas horas' }).click()
  await page.getByText('Cambios guardados').waitFor()
  const { endDate } = db.Appointments.findOne('sampleOffer1')!.date.dates
  expect(+endDate).toBeGreaterThan(+daysAgo(-29))
  expect(shownLastDay).toBe(lastDay(endDate))
})

it('an archived client reads why nothing can be booked, and still sees the own bookings', async () => {
  const { _id } = db.Clients.findOne({ 'personalData.email': 'client@example.com' })!
  transaction(() => db.Clients.change(_id, ({ subscriptionData }) => void (subscriptionData.archived = true)))
  const page = await visit('/reservar', { as: 'client', phone: true })
  await page.getByText('Tu entrenador ha cerrado el acceso').waitFor()
  await page.getByRole('tab', { name: 'Mis reservas' }).click()
  await page.getByText('Reservada').first().waitFor()
})
