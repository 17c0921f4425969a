import { expect, it } from 'vitest'
import { PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import {
  answerHealthQuestions,
  completeInvitedSignUp,
  press,
  signUp,
  enterBodyData,
  type,
} from './signUpSteps'
import { startSystem } from './system'

const system = startSystem()

const clientWith = (email: string) => db.Clients.findOne({ 'personalData.email': email })
const askForGoals = (askObjective: boolean) =>
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, ({ preferences }) =>
      Object.assign(preferences!.signUpQuestions!, { askObjective }),
    ),
  )
const linkFor = async (to: string) => {
  const mail = (await system.mails()).find(mail => mail.to === to)
  return new URL(mail!.links[0]!)
}

it('a visitor signs up on a phone from a link with tags, and gets these tags', async () => {
  const page = await system.visit('/checkout-form/demo?product=invitation&tags[0]=online', { phone: true })
  await type(page, 'Nombre', 'Zoë')
  await press(page, 'Continuar')
  await page.getByText('tienes que aceptar los términos').waitFor()
  await page.getByRole('checkbox').press('Space')
  await press(page, 'Continuar')
  await page.getByText('Escribe tus apellidos.').waitFor()
  await type(page, 'Apellidos', 'King & Co')
  await type(page, 'Correo electrónico', 'client@example.com')
  await page.getByLabel('Crea una contraseña').fill('una clave mía')
  await press(page, 'Continuar')
  await page.getByText('Ya existe una cuenta').waitFor()
  await page.getByRole('link', { name: 'Inicia sesión' }).waitFor()
  await type(page, 'Correo electrónico', 'zoe@example.com')

  // Changing the language keeps the typed values.
  await press(page, 'Idioma: Español')
  await page.getByRole('menuitem', { name: 'English' }).click()
  await page.getByRole('heading', { name: 'Let’s go' }).waitFor()
  await press(page, 'Language: English')
  await page.getByRole('menuitem', { name: 'Español' }).click()
  await press(page, 'Continuar')
  await press(page, 'Mujer')
  await page.waitForURL(/#objective$/)
  await page.goBack()
  await page.getByText('¿Eres hombre o mujer?').first().waitFor()
  await press(page, 'Continuar')
  await page.getByText('¿Qué quieres conseguir?').first().waitFor()
  // The trainer stops asking for goals while the visitor chooses one.
  askForGoals(false)
  await page.getByRole('group', { name: '¿Qué quieres conseguir?' }).getByRole('button').first().click()
  await enterBodyData(page)
  askForGoals(true)
  await expect.poll(() => db.Leads.findOne({ email: 'zoe@example.com' })).toMatchObject({ type: 'PAR-Q' })
  await system.refuse('createClient', 'Ahora no se puede')
  await answerHealthQuestions(page)
  await page.getByText('Ahora no se puede').waitFor()
  await press(page, 'Terminar')
  await page.waitForURL('**/checkout-completed/demo?lang=es')
  await page.getByText('zoe@example.com').waitFor()
  expect(clientWith('zoe@example.com')).toMatchObject({
    tags: ['online'],
    subscriptionData: { professionalId: PROFESSIONAL, plan_name: 'Invitado' },
    evolution: { height: '170', metrics: [{ current: '61.5' }] },
  })
  expect(db.Leads.findOne({ email: 'zoe@example.com' })).toBeUndefined()
})

it.each([
  ['finishes the sign-up', '/checkout-form/demo', '**/inicio'],
  [
    'continues with the payment for the product in the link',
    '/checkout-form/demo?product=samplePlan3',
    '**/checkout-pay/demo?product=samplePlan3',
  ],
])(
  'an invited client who signs up as a visitor gets a mail, chooses a password and %s',
  async (_, link, end) => {
    const invited = db.Clients.findOne({ 'subscriptionData.pendingInvitation': true })!
    const { email, name } = invited.personalData
    const page = await system.visit(link, { phone: true })
    await type(page, 'Nombre', name)
    await type(page, 'Apellidos', 'Otro')
    await type(page, 'Correo electrónico', email!)
    await page.getByLabel('Crea una contraseña').fill('una clave mía')
    await page.getByRole('checkbox').press('Space')
    await press(page, 'Continuar')
    await page.getByText('Ya tienes una invitación').waitFor()

    const { pathname, search } = await linkFor(email!)
    await page.goto(system.address(pathname + search))
    await type(page, 'Contraseña nueva', 'una clave mía')
    await press(page, 'Guardar la contraseña')
    await page.waitForURL('**/checkout-form/demo?**')
    await completeInvitedSignUp(page)
    await page.waitForURL(end)
    expect(clientWith(email!)!.subscriptionData.pendingInvitation).toBe(false)
  },
)

it('a client whose first payment failed reloads the page, enters the password, and can still pay', async () => {
  const paths = ['checkout-form', 'checkout-pay'].map(path => `/${path}/demo?product=samplePlan3&lang=es`)
  const page = await system.visit(paths[0]!, { phone: true })
  await signUp(page, 'noa@example.com')
  await page.waitForURL(`**${paths[1]}`)
  await type(page, 'Nombre del titular de la tarjeta', 'Noa')
  await page.getByText('El banco la acepta, pero el cobro falla').click()
  await press(page, 'Pagar')
  await page.getByRole('heading', { name: 'Falta el primer pago' }).waitFor()
  await page.reload()
  await page.getByText('Escribe otra vez tu contraseña').waitFor()
  await page.locator('input[type=password]').fill('otra clave')
  await press(page, 'Continuar')
  await page.getByText('no son correctos').waitFor()
  await page.locator('input[type=password]').fill('una clave mía')
  await press(page, 'Continuar')
  await page.getByRole('link', { name: 'Pagar la factura' }).waitFor()
  await page.goto(system.address('/inicio'))
  await page.getByRole('link', { name: /rechazado.*Pagar la factura/ }).waitFor()
})

it('a visitor returns from the payment to the answers, and after a reload all but the password are there', async () => {
  const page = await system.visit('/checkout-form/demo?product=samplePlan5', { phone: true })
  await page.getByRole('heading', { name: 'Runners' }).waitFor()
  await signUp(page, 'iria@example.com')
  await page.waitForURL('**/checkout-pay/demo?product=samplePlan5')
  expect(clientWith('iria@example.com')).toBeUndefined()
  await expect
    .poll(() => db.Leads.findOne({ email: 'iria@example.com' }))
    .toMatchObject({
      type: 'underpayment',
      product: { name: 'Runners' },
    })
  await press(page, 'Volver')
  await page.getByRole('button', { name: 'Terminar' }).waitFor()
  await page.reload()
  await page.getByRole('heading', { name: 'Vamos allá' }).waitFor()
  expect(await page.getByLabel('Apellidos').inputValue()).toBe('King & Co')
  expect(await page.getByLabel('Crea una contraseña').inputValue()).toBe('')

  // If the trainer has deleted the plan meanwhile, the visitor does not get an account without it.
  await type(page, 'Crea una contraseña', 'una clave mía')
  await page.evaluate(() => (location.hash = 'health3'))
  transaction(() => db.SubscriptionPlans.change('samplePlan5', plan => (plan.removed = true)))
  await page.getByRole('heading', { name: 'Runners' }).waitFor({ state: 'hidden' })
  await press(page, 'Terminar')
  await page.waitForURL('**/enlace-no-valido')
  expect(clientWith('iria@example.com')).toBeUndefined()
})

it('a visitor opens an invitation, and its personal data leaves the address but stays in the form', async () => {
  const invitation =
    '/checkout-form/demo?product=samplePlan3&utm_campaign=enero&email=mar@example.com&name=Mar&proof=x'
  const page = await system.visit(invitation, { phone: true })
  for (const _ of ['opened', 'reloaded']) {
    await page.waitForURL('**/checkout-form/demo?product=samplePlan3&utm_campaign=enero')
    await expect.poll(() => page.getByLabel('Nombre').inputValue()).toBe('Mar')
    expect(await page.getByLabel('Correo electrónico').inputValue()).toBe('mar@example.com')
    expect(await page.getByLabel('Correo electrónico').getAttribute('readonly')).not.toBeNull()
    await page.reload()
  }
})

it('a client opens the link in a mail in another browser, enters the password, and is signed in', async () => {
  const page = await system.visit('/checkout-form/demo', { phone: true })
  await signUp(page, 'vera@example.com')
  await page.waitForURL('**/checkout-completed/demo')
  const { pathname } = await linkFor('vera@example.com')
  const elsewhere = await system.visit(pathname)
  const password = elsewhere.getByRole('textbox', { name: 'Contraseña' })
  await password.fill('una clave')
  await press(elsewhere, 'Confirmar y entrar')
  await elsewhere.getByText('no son correctos').waitFor()
  await password.fill('una clave mía')
  await press(elsewhere, 'Confirmar y entrar')
  await elsewhere.waitForURL('**/inicio')
  expect(db.Users.findOne({ email: 'vera@example.com' })!.unconfirmed).toBeUndefined()
})

it('a visitor opens an invitation while another user is signed in, and continues after signing out', async () => {
  const invitation = '/checkout-form/demo?product=invitation&email=lucas@example.com&name=Lucas&surname=Paz'
  const page = await system.visit(invitation, { as: 'client', phone: true })
  await page.getByRole('heading', { name: 'Has entrado como María' }).waitFor()
  await page.getByText('es para lucas@example.com').waitFor()
  await press(page, 'Cerrar sesión')
  await expect.poll(() => page.getByLabel('Correo electrónico').inputValue()).toBe('lucas@example.com')

  const otherInvitation = '/checkout-form/camposfit?product=invitation&email=client@example.com'
  const client = await system.visit(otherInvitation, { as: 'client', phone: true })
  await client.getByText('con otro correo').waitFor()
  await press(client, 'Cerrar sesión')
  expect(await client.getByLabel('Correo electrónico').inputValue()).toBe('')
  expect(await client.getByLabel('Correo electrónico').getAttribute('readonly')).toBeNull()
})

it('a trainer tries the own sign-up link with the own email, and is not asked to sign in', async () => {
  const page = await system.visit('/checkout-form/demo', { as: 'professional' })
  await type(page, 'Nombre', 'Laura')
  await type(page, 'Apellidos', 'Moreno')
  await type(page, 'Correo electrónico', 'professional@example.com')
  await type(page, 'Crea una contraseña', 'una clave mía')
  await page.getByRole('checkbox').press('Space')
  await press(page, 'Continuar')
  await page.getByText('Ya existe una cuenta').waitFor()
  expect(await page.getByRole('link', { name: 'Inicia sesión' }).count()).toBe(0)
})
