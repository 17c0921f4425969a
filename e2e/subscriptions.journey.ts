import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { CLIENT, clientId } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { addGuest, buy } from '../server/testingPlans'
import { dateInText } from '../server/texts'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()

const GUEST = clientId(8)
const WAITING_CLIENT = clientId(5)
const dataOf = (id: string) => db.Clients.findOne(id)!.subscriptionData
const openPlans = (page: Page) => page.getByRole('tab', { name: 'Planes y productos' }).click()
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const waitForNotice = (page: Page, text: string) => page.locator('.toast').getByText(text).waitFor()

it('a trainer offers a plan to a guest, and withdraws it after the guest has bought another one', async () => {
  const page = await system.visit(`/clientes/${GUEST}/informacion`, { as: 'professional' })
  await openPlans(page)
  await page.getByLabel('Ofrecer un plan').click()
  await page.getByRole('option', { name: /^Entrenamiento y nutrición/ }).click()
  await press(page, 'Enviar el plan')
  const offered = page
    .getByRole('listitem')
    .filter({ hasText: 'Entrenamiento y nutrición -- 75,00 € al mes' })
  await offered.waitFor()
  await page.getByText('Plan por pagar', { exact: true }).waitFor()
  const [mail] = await system.mails()
  expect(mail!.text).toContain('«Entrenamiento y nutrición»')
  buy(GUEST, 'samplePlan3')
  await page.getByText('Plan por pagar', { exact: true }).waitFor({ state: 'hidden' })
  await offered.getByRole('button', { name: /^Retirar/ }).click()
  await offered.waitFor({ state: 'hidden' })
  expect(dataOf(GUEST).offeredPlans).toEqual([])
})

it('a trainer assigns a program to a client who waits for the service, and is asked whether it starts', async () => {
  const page = await system.visit(`/clientes/${WAITING_CLIENT}/planificacion`, { as: 'professional' })
  await press(page, 'Crear evento')
  const dialog = page.getByRole('dialog', { name: 'Crear evento' })
  // Programs ignore a repetition that was chosen before, even if it is incomplete.
  await dialog.getByText('Sí', { exact: true }).click()
  await dialog.getByText('Un día concreto').click()
  await dialog.getByText('Programa', { exact: true }).first().click()
  await dialog.getByRole('combobox', { name: 'Programa' }).click()
  await page.getByRole('option', { name: /^Reto de siete días/ }).click()
  await dialog.getByRole('button', { name: 'Añadir' }).click()
  await answer(page, 'Asignar')
  await page.getByText('espera a que empieces').waitFor()
  await answer(page, 'Volver')
  expect(dataOf(WAITING_CLIENT).planActive).toBe(false)
})

it('a trainer plans the start of a service, moves it, applies a coupon, and starts the service at once', async () => {
  const page = await system.visit(`/clientes/${WAITING_CLIENT}/informacion`, {
    as: 'professional',
    timeZone: 'America/Los_Angeles',
  })
  await openPlans(page)
  const line = page.locator('.service-start')
  const setDay = async (day: string) => {
    await line.getByRole('button', { name: 'Editar' }).click()
    await line.getByLabel('Inicio del servicio').fill(day)
    await press(page, 'Guardar')
  }
  await setDay('10/03/2099')
  await system.refuse('insertStartPlanSchedule', 'La plataforma de pagos no responde.')
  await answer(page, 'Guardar')
  await page.getByText('La plataforma de pagos no responde.').waitFor()
  await answer(page, 'Guardar')
  await line.getByText('10/03/2099').waitFor()
  await setDay('11/03/2099')
  await answer(page, 'Guardar')
  await line.getByText('11/03/2099').waitFor()

  await page.locator('.openCouponMod button').click()
  await page.getByLabel('Aplicar un cupón a los próximos pagos').selectOption('BIENVENIDA')
  await press(page, 'Guardar')
  await page.getByText(/^BIENVENIDA \(20% en el próximo pago\) -- Inicio:/).waitFor()

  await press(page, 'Iniciar el servicio ahora')
  await answer(page, 'Iniciar el servicio')
  await waitForNotice(page, 'El servicio ha empezado.')
  await line.waitFor({ state: 'hidden' })
  expect(db.DueWork.findOne({ kind: 'initiateService' })).toBeUndefined()
})

it('a client changes to another plan, cancels the subscription, and resumes it', async () => {
  const page = await system.visit('/change-sub/demo?product=samplePlan2', { as: 'client', phone: true })
  await page.getByText('159,50 € el primer pago y después 129,50 € cada 3 meses').waitFor()
  await page.getByText('Todo lo que incluye llega con ese pago.').waitFor()
  await press(page, 'Cambiar de plan')
  await waitForNotice(page, 'Lo que ya estaba pagado sigue valiendo hasta el próximo pago.')
  await page.getByRole('link', { name: /Fuerza en 12 semanas/ }).click()
  await page.getByText('Dos sesiones al mes').waitFor()
  await press(page, 'Cancelar la suscripción')
  await answer(page, 'Cancelar la suscripción')
  await waitForNotice(page, 'La suscripción no se renovará.')
  await page.getByText('Cancelada por').waitFor()
  expect(dataOf(CLIENT)).toMatchObject({ cancel_at_period_end: true, canceledBy: 'Cliente' })
  await press(page, 'Mantener la suscripción')
  await waitForNotice(page, 'La suscripción continúa')
  await waitForNotice(page, ': 159,50 €.')
  await page.getByText('Próximo pago', { exact: true }).waitFor()
  expect(dataOf(CLIENT)).toMatchObject({ plan_name: 'Fuerza en 12 semanas', cancel_at_period_end: false })
})

it('a trainer changes an unpaid plan, and learns that the bank has refused the card again', async () => {
  const id = addGuest()
  buy(id, 'samplePlan3', { card: 'failed' })
  const page = await system.visit(`/clientes/${id}/informacion`, { as: 'professional' })
  await openPlans(page)
  await press(page, 'Cambiar de plan')
  const dialog = page.getByRole('dialog', { name: 'Cambiar de plan' })
  await dialog.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Runners' }).click()
  await dialog.getByText('Se cobra ahora, en la misma tarjeta').waitFor()
  await dialog.getByRole('button', { name: 'Cambiar de plan' }).click()
  await waitForNotice(page, 'El banco ha rechazado el último pago.')
})

it('a trainer voids the open invoice of a plan that has ended, and it is no longer shown', async () => {
  const { _id } = db.Clients.findOne({ 'subscriptionData.status': 'past_due' })!
  await system.setClock(new Date(Date.now() + 40 * 24 * 3_600_000).toISOString())
  await expect.poll(() => dataOf(_id).status).toBe('canceled')
  const page = await system.visit(`/clientes/${_id}/informacion`, { as: 'professional' })
  await openPlans(page)
  await press(page, 'Anular la factura')
  await answer(page, 'Anular')
  await page.getByRole('link', { name: 'Ir a la factura' }).waitFor({ state: 'hidden' })
  await system.setClock(null)
})

it('a client pays late, reads what the payment includes, and resumes the plan without an expired coupon', async () => {
  const { stripeSubscription: subscriptionId, current_period_end: end } = dataOf(CLIENT)
  transaction(() => db.CardSubscriptions.change(subscriptionId!, draft => (draft.card = 'failed')))
  const passDays = async (days: number, status: string) => {
    await system.setClock(new Date(+end! + days * 24 * 3_600_000).toISOString())
    await expect.poll(() => dataOf(CLIENT).status).toBe(status)
  }
  await passDays(0.1, 'past_due')
  const page = await system.visit('/mi-suscripcion', { as: 'client', phone: true })
  await page.getByText(/^Pagando hoy, .* y después se renueva/).waitFor()
  await press(page, 'Cancelar la suscripción')
  await answer(page, 'Cancelar la suscripción')
  await page.getByText(/^Pagando hoy, .* y no se renueva/).waitFor()
  // In another time zone, the client sees the same last day to pay.
  const lastDay = dateInText(dataOf(CLIENT).lastDayToPay!).es
  for (const path of ['/mi-suscripcion', '/mas']) {
    const abroad = await system.visit(path, { as: 'client', phone: true, timeZone: 'Pacific/Auckland' })
    await abroad.getByText(lastDay).waitFor()
  }
  await press(page, 'Mantener la suscripción')
  await page.getByText(/^Pagando hoy, .* y después se renueva/).waitFor()
  await passDays(10, 'canceled')
  const shop = await system.visit('/checkout-pay/demo?product=samplePlan4', { as: 'client', phone: true })
  await shop.getByRole('link', { name: 'Pagarla y seguir con ese plan' }).waitFor()
  await shop.getByLabel('Nombre del titular').fill('María')
  await shop.getByText('Se cobra', { exact: true }).click()
  await system.refuse('createSubscriptionIntent', 'Ahora no se puede')
  await press(shop, 'Pagar')
  await shop.getByText('Ahora no se puede').waitFor()
  await page.goto(system.address('/mi-suscripcion'))
  const paymentEffect = (await page
    .getByText(/^Pagando hoy, .* sigue hasta el .* y después se renueva/)
    .textContent())!
  await page.goto((await page.getByRole('link', { name: 'Pagar la factura' }).getAttribute('href'))!)
  await page.getByText(paymentEffect).waitFor()
  await page.getByRole('button', { name: /^Pagar/ }).click()
  await page.getByText('Esta factura está pagada.').waitFor()
  await shop.waitForURL('**/mas')
  await page.goto(system.address('/mi-suscripcion'))
  await page.getByText('Activa', { exact: true }).waitFor()

  transaction(() => {
    const { _id } = db.CardCoupons.findOne({ code: 'BIENVENIDA' })!
    db.CardCoupons.change(_id, coupon => (coupon.max_redemptions = coupon.times_redeemed + 1))
  })
  const trainer = await system.visit(`/clientes/${CLIENT}/informacion`, { as: 'professional' })
  await openPlans(trainer)
  await trainer.locator('.openCouponMod button').click()
  await trainer.getByLabel('Aplicar un cupón a los próximos pagos').selectOption('BIENVENIDA')
  await press(trainer, 'Guardar')
  await trainer.locator('.openCouponMod').waitFor()
  await press(page, 'Cancelar la suscripción')
  await answer(page, 'Cancelar la suscripción')
  await page.getByText('Cancelada por').waitFor()
  transaction(() => {
    const { _id } = db.CardCoupons.findOne({ code: 'BIENVENIDA' })!
    db.CardCoupons.change(_id, coupon => coupon.times_redeemed++)
  })
  await press(page, 'Mantener la suscripción')
  await page.getByText('El cupón BIENVENIDA ya no vale.').waitFor()
  await answer(page, 'Mantener la suscripción')
  await waitForNotice(page, 'La suscripción continúa')
  await page.getByText('Cupón', { exact: true }).waitFor({ state: 'hidden' })
  await system.setClock(null)
})

it('a visitor opens a link for clients, and is redirected to the sign-up', async () => {
  const page = await system.visit('/change-sub/demo?product=samplePlan2')
  await page.waitForURL(/\/checkout-form\/demo\?product=samplePlan2$/)
})
