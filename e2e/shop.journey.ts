import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { press, signUp, type } from './signUpSteps'
import { startSystem } from './system'

const system = startSystem()
const dataOf = (email: string) => db.Clients.findOne({ 'personalData.email': email })?.subscriptionData
const invoicesOf = (email: string) =>
  db.CardInvoices.find({ customer: dataOf(email)!.stripeCustomer }).map(
    ({ total, status }) => `${total} ${status}`,
  )
const chooseCard = (page: Page, what: string) => page.getByText(what, { exact: true }).click()
/** Opens a path like a link inside the app: the page is not loaded again. */
const openInApp = (page: Page, to: string) =>
  page.evaluate(path => {
    history.pushState({}, '', path)
    dispatchEvent(new PopStateEvent('popstate', { state: {} }))
  }, to)

it('a visitor signs up, pays by card with a discount code, and signs in', async () => {
  const email = 'zoe@example.com'
  const page = await system.visit('/checkout-pay/demo?product=samplePlan4', { phone: true })
  await page.waitForURL('**/checkout-form/demo?product=samplePlan4')
  await signUp(page, email)
  await page.waitForURL('**/checkout-pay/**')
  await page.getByText('Hoy pagas 75,00').waitFor()
  await page.reload()
  await page.getByText('Escribe otra vez tu contraseña').waitFor()
  await page.getByLabel('Contraseña').first().fill('una clave mía')
  await press(page, 'Continuar')
  await page.getByText('Hoy pagas 75,00').waitFor()
  await press(page, 'Pagar')
  await page.getByText('Escribe el nombre que aparece').waitFor()
  await type(page, 'Nombre del titular', 'Zoë King')
  await chooseCard(page, 'El banco la rechaza')
  await press(page, 'Pagar')
  await page.getByText('Tu banco ha rechazado la tarjeta').waitFor()
  expect(dataOf(email)).toBeUndefined()

  await press(page, '¿Tienes un código de descuento?')
  await type(page, 'Código de descuento', 'nada')
  await press(page, 'Aplicar')
  await page.getByText('Este código no es válido.').waitFor()
  await type(page, 'Código de descuento', 'amigos')
  await press(page, 'Aplicar')
  await page.getByText('Hoy pagas 62,50').waitFor()
  await page.getByText('al mes durante 3 meses').waitFor()
  await chooseCard(page, 'Se cobra')
  await page.getByRole('button', { name: 'Pagar', exact: true }).dblclick()
  await page.waitForURL('**/checkout-completed/demo')
  await page.getByText(email).waitFor()
  expect(dataOf(email)).toMatchObject({ status: 'active', plan_name: 'Entrenamiento y nutrición' })
  expect(invoicesOf(email)).toEqual(['6250 paid'])

  await page.getByRole('link', { name: 'Prefiero usarla en el navegador' }).click()
  await page.getByText(email).waitFor()
  await page.getByLabel('Contraseña').first().fill('una clave mía')
  await page.keyboard.press('Enter')
  await page.waitForURL('**/inicio')
})

it('a visitor whose first payment fails pays the open invoice, and the plan starts', async () => {
  const email = 'otto@example.com'
  const page = await system.visit('/checkout-form/demo?product=samplePlan2')
  await signUp(page, email)
  await type(page, 'Nombre del titular', 'Otto')
  await chooseCard(page, 'El banco la acepta, pero el cobro falla')
  await press(page, 'Pagar')
  await page.getByRole('heading', { name: 'Falta el primer pago' }).waitFor()
  expect(invoicesOf(email)).toEqual(['15950 open'])
  await page.goBack()
  await page.waitForURL('**/checkout-form/**')
  await page.goForward()
  await page.getByRole('link', { name: 'Pagar la factura' }).click()
  await page.getByRole('button', { name: /^Pagar/ }).click()
  await page.getByText('Esta factura está pagada.').waitFor()
  expect(dataOf(email)).toMatchObject({
    status: 'active',
    sessionVouchers: [{ name: 'Dos sesiones al mes' }],
  })
})

it('a client replaces an unpaid plan with another one, which keeps the coupon and voids the invoice', async () => {
  const email = 'oda@example.com'
  const page = await system.visit('/checkout-form/demo?product=samplePlan2', { phone: true })
  await signUp(page, email)
  await press(page, '¿Tienes un código de descuento?')
  await type(page, 'Código de descuento', 'BIENVENIDA')
  await type(page, 'Nombre del titular', 'Oda')
  await chooseCard(page, 'El banco la acepta, pero el cobro falla')
  await press(page, 'Pagar')
  await page.getByRole('heading', { name: 'Falta el primer pago' }).waitFor()
  const { plan_name: unpaid } = dataOf(email)!
  await page.getByText(`${unpaid}: 127,60`).waitFor()
  await press(page, 'Elegir otro plan')
  await page.getByLabel('Contraseña').first().fill('una clave mía')
  await page.keyboard.press('Enter')
  await page.waitForURL(({ pathname }) => pathname === '/upgrade-shop')
  await page.goto(system.address('/checkout-form/demo?product=samplePlan4'))
  await press(page, 'Dejarlo y contratar «Entrenamiento y nutrición»')
  await page.getByText('Hoy pagas 60,00').waitFor()
  expect(invoicesOf(email)).toEqual(['12760 void'])
  expect(dataOf(email)!.status).toBe('incomplete_expired')
  const { _id } = db.Clients.findOne({ 'personalData.email': email })!
  const trainer = await system.visit(`/clientes/${_id}/informacion`, { as: 'professional' })
  await trainer.getByRole('tab', { name: 'Planes y productos' }).click()
  await trainer.getByRole('button', { name: 'Pasar a invitado' }).waitFor()

  await page.evaluate(() => (localStorage.phoneApp = '{}'))
  await page.reload()
  await type(page, 'Nombre del titular', 'Oda')
  await chooseCard(page, 'El banco la acepta, pero el cobro falla')
  await press(page, 'Pagar')
  await page.getByRole('link', { name: 'Pagar la factura' }).click()
  // The phone app has opened the invoice in the phone's browser, where the client pays it.
  const [invoice] = await page.evaluate(() => window.phoneAppPlayer!.opened)
  await fetch(invoice!.address, { method: 'POST' })
  await page.getByText('El pago se ha realizado.').waitFor()
  await page.waitForURL('**/mas')
})

it('a client signs up again from the link of a product, signs in instead, and returns to the product', async () => {
  const page = await system.visit('/checkout-form/demo?addon=sampleAddon4', { phone: true })
  await type(page, 'Nombre', 'María')
  await type(page, 'Apellidos', 'García')
  await type(page, 'Correo electrónico', 'client@example.com')
  await type(page, 'Crea una contraseña', system.password)
  await page.getByRole('checkbox').press('Space')
  await press(page, 'Continuar')
  await page.getByRole('link', { name: 'Inicia sesión' }).click()
  await page.getByRole('button', { name: 'Entrar' }).waitFor()
  await page.getByLabel('Contraseña').first().fill(system.password)
  await page.keyboard.press('Enter')
  await page.waitForURL('**/checkout-pay-addon/demo?addon=sampleAddon4')
  const own = dataOf('client@example.com')!.plan_id
  await page
    .getByText('Incluye 10 sesiones · Para cualquier tipo de sesión · Vale durante 180 días desde la compra')
    .waitFor()
  await page.goto(system.address(`/checkout-form/demo?product=${own}`))
  await page.getByText('Es tu plan').waitFor()
})

it('a client with an unpaid plan of one trainer can buy from another trainer in the same tab', async () => {
  const plan = transaction(() => {
    const { _id: _, ...sample } = db.SubscriptionPlans.findOne('samplePlan4')!
    return db.SubscriptionPlans.insert({ ...sample, owner: 'sampleStudio' })
  })
  const page = await system.visit('/checkout-form/demo?product=samplePlan2')
  await signUp(page, 'olga@example.com')
  await type(page, 'Nombre del titular', 'Olga')
  await chooseCard(page, 'El banco la acepta, pero el cobro falla')
  await press(page, 'Pagar')
  await page.getByRole('heading', { name: 'Falta el primer pago' }).waitFor()
  await page.getByRole('link', { name: 'Pagar la factura' }).waitFor()
  await openInApp(page, `/checkout-pay/ribera?product=${plan}`)
  await page.getByText('Hoy pagas 75,00').waitFor()
  expect(await page.getByRole('link', { name: 'Pagar la factura' }).count()).toBe(0)
})

it('a client buys a voucher in the shop, and has it at once', async () => {
  const page = await system.visit('/mas', { as: 'client', phone: true })
  await page.getByRole('link', { name: 'Tienda' }).click()
  await page.getByText('Incluye 2 sesiones · Para Entrenamiento personal · cada mes').waitFor()
  await page.getByRole('tab', { name: 'Productos' }).click()
  await page
    .getByText('Incluye 10 sesiones · Para cualquier tipo de sesión · Vale durante 180 días desde la compra')
    .waitFor()
  await press(page, '¡Lo quiero!: Bono de 10 sesiones')
  await type(page, 'Nombre del titular', 'María García')
  // The discount code is applied even if the user does not click the button for it.
  await press(page, '¿Tienes un código de descuento?')
  await type(page, 'Código de descuento', 'bienvenida')
  await system.refuse('createInvoiceAddonIntent', 'Ahora no se puede')
  await press(page, 'Pagar')
  await page.getByText('Ahora no se puede').waitFor()
  await press(page, 'Pagar')
  await page.waitForURL('**/mas')
  await page.getByRole('article', { name: 'Diez sesiones', exact: true }).getByText('0/10').waitFor()
  await page.getByRole('link', { name: 'Productos comprados' }).click()
  await page.getByRole('heading', { name: 'Bono de 10 sesiones' }).waitFor()
  await page.getByText('304,00 € (BIENVENIDA)').waitFor()
})

/** Pays for a voucher with a second card, but the connection breaks before the response arrives. */
const payWithoutResponse = async () => {
  const page = await system.visit('/checkout-pay-addon/demo?addon=sampleAddon4', {
    as: 'client',
    phone: true,
  })
  let line: 'breaks' | 'broken' | 'whole' = 'breaks'
  await page.routeWebSocket(/\/socket$/, socket => {
    const server = socket.connectToServer()
    server.onMessage(message => {
      if (line === 'breaks' && String(message).includes('"paid"')) line = 'broken'
      if (line !== 'broken') socket.send(message)
    })
  })
  await page.reload()
  await type(page, 'Nombre del titular', 'María García')
  const before = countVouchers()
  await chooseCard(page, 'El banco la acepta, pero el cobro falla')
  await press(page, 'Pagar')
  await page.getByText(/No hemos podido cobrar en esta tarjeta/).waitFor()
  await chooseCard(page, 'Se cobra')
  await press(page, 'Pagar')
  await expect.poll(countVouchers).toBe(before + 1)
  await expect.poll(() => line).toBe('broken')
  line = 'whole'
  return page
}
const countVouchers = () => dataOf('client@example.com')!.sessionVouchers!.length

it('a client pays but gets no response, opens other pages, returns, and does not pay again', async () => {
  const page = await payWithoutResponse()
  const paid = countVouchers()
  await openInApp(page, '/mas')
  await page.getByRole('link', { name: 'Tienda' }).waitFor()
  await page.goto(system.address('/checkout-pay-addon/demo?addon=sampleAddon4'))
  await page.getByText('El pago se ha realizado.').waitFor()
  await page.waitForURL('**/mas')
  expect(countVouchers()).toBe(paid)
})

it('a client pays when no more files can be loaded, and the next page opens all the same', async () => {
  const page = await system.visit('/checkout-pay-addon/demo?addon=sampleAddon4', {
    as: 'client',
    phone: true,
  })
  const before = countVouchers()
  await type(page, 'Nombre del titular', 'María García')
  await page.waitForFunction(
    () =>
      performance.getEntriesByType('resource').filter(({ name }) => name.includes('/clientMore-')).length > 1,
  )
  // The connection is bad, or the server has a new version of the app, and no longer the files of this version.
  await page.route('**/*', route => route.abort())
  await press(page, 'Pagar')
  await page.waitForURL('**/mas')
  await page.getByRole('link', { name: 'Tienda' }).waitFor()
  expect(countVouchers()).toBe(before + 1)
})

it('a visitor buys the same product on a device where a response was lost, and pays for it', async () => {
  const page = await payWithoutResponse()
  await page.evaluate(() => localStorage.clear())
  await page.goto(system.address('/checkout-form/demo?addon=sampleAddon4'))
  await signUp(page, 'vega@example.com')
  await type(page, 'Nombre del titular', 'Vega')
  await press(page, 'Pagar')
  await expect.poll(() => dataOf('vega@example.com')?.sessionVouchers?.length).toBe(1)
})
