import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { db } from '../server/store/store'
import { startSystem } from './system'

const system = startSystem()

const NEW_PASSWORD = 'una clave nueva'
const type = (page: Page, label: string | RegExp, text: string) =>
  page.getByLabel(label, { exact: typeof label === 'string' }).fill(text)
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const linkFor = async (to: string) => {
  const mail = (await system.mails()).find(mail => mail.to === to)
  return new URL(mail!.links[0]!).pathname
}
const signIn = async (page: Page, email: string, password: string) => {
  await type(page, 'Correo electrónico', email)
  await type(page, 'Contraseña', password)
  await press(page, 'Entrar')
}

it('a trainer leaves fields empty or enters a wrong password, sees the errors, and keeps the typed email', async () => {
  const page = await system.visit('/acceso-profesionales')
  await press(page, 'Entrar')
  await page.getByText('Escribe tu correo electrónico.').waitFor()
  await page.getByText('Escribe tu contraseña.').waitFor()
  await signIn(page, 'professional@example.com', 'wrong')
  await page.getByText('no son correctos').waitFor()
  expect(await page.getByLabel('Correo electrónico').inputValue()).toBe('professional@example.com')
  await page.keyboard.type(system.password)
  await page.keyboard.press('Enter')
  await page.waitForURL('**/inicio-profesional')
})

it('a signed-in trainer opens a page for visitors, and is redirected', async () => {
  const page = await system.visit('/register', { as: 'professional' })
  await page.waitForURL('**/inicio-profesional')
  await page.goto(system.address('/acceso?next=/clientes'))
  await page.waitForURL('**/clientes')
})

it('a visitor sees the language of the browser, or the one in the address', async () => {
  const english = await system.visit('/acceso', { language: 'en-GB' })
  await english.getByRole('button', { name: 'Sign in' }).waitFor()
  const pageInEnglish = await system.visit('/acceso-profesionales?lang=en')
  await pageInEnglish.getByRole('heading', { name: 'Sign in' }).waitFor()
  await pageInEnglish.getByRole('button', { name: 'Sign up' }).click()
  await pageInEnglish.waitForURL('**/register?lang=en')
  await pageInEnglish.getByRole('heading', { name: 'Create your professional account' }).waitFor()
  await press(pageInEnglish, 'Language: English')
  await pageInEnglish.getByRole('menuitem', { name: 'Español' }).click()
  await pageInEnglish.waitForURL('**/register?lang=es')
})

it('a visitor whose language is not supported sees English', async () => {
  const page = await system.visit('/register', { language: 'fr-FR' })
  await page.getByRole('heading', { name: 'Create your professional account' }).waitFor()
  expect(await page.locator('html').getAttribute('lang')).toBe('en')
})

it('a client sees the language of the account on every device, and open pages follow a change of it', async () => {
  const page = await system.visit('/', { language: 'en-GB' })
  await system.signIn(page, 'client')
  const [spanish, english] = [
    /lunes|martes|jueves|viernes|domingo/i,
    /monday|tuesday|thursday|friday|sunday/i,
  ]
  await page.getByText(spanish).first().waitFor()
  await page.evaluate(async () => {
    for (const { name } of await indexedDB.databases()) indexedDB.deleteDatabase(name!)
  })
  await page.reload()
  await page.getByText(spanish).first().waitFor()
  await page.goto(system.address('/nueva-contrasena/old'))
  await page.getByRole('link', { name: 'Entrar', exact: true }).click()
  await page.getByText(spanish).first().waitFor()
  const elsewhere = await system.visit('/editar-perfil', { as: 'client' })
  await elsewhere.getByLabel('Idioma').selectOption('English')
  await press(elsewhere, 'Guardar')
  await page.getByText(english).first().waitFor()
  expect(await page.getByText(spanish).count()).toBe(0)
  expect(await page.locator('html').getAttribute('lang')).toBe('en')
  expect(await page.title()).toContain('Personal training platform')
  await elsewhere.getByText('Your profile is up to date.').waitFor()
  await elsewhere.getByLabel('Language').selectOption('Español')
  await press(elsewhere, 'Save')
  await page.getByText(spanish).first().waitFor()
})

it('a client resets a forgotten password by mail, which signs out other devices and uses up the link', async () => {
  const old = await system.visit('/', { as: 'client' })
  await old.waitForURL('**/inicio')
  const page = await system.visit('/acceso', { phone: true })
  await page.getByRole('link', { name: 'Recupérala aquí' }).click()
  await type(page, /Tu correo/, 'client@example.com')
  await press(page, 'Enviar el enlace')
  await page.getByText('recibirás un enlace').waitFor()

  const link = await linkFor('client@example.com')
  await page.goto(system.address(link))
  await type(page, 'Contraseña nueva', NEW_PASSWORD)
  await press(page, 'Guardar la contraseña')
  await page.waitForURL('**/inicio')
  await old.getByLabel('Correo electrónico').waitFor()
  await page.goto(system.address(link))
  await page.getByText('ya se ha utilizado').waitFor()
})

it('a user opens an invitation to a team in the phone app, signs out there, and can accept it', async () => {
  const page = await system.visit('/mas-profesional', { as: 'collaborator', phone: true })
  const universallink = system.address('')
  await page.evaluate(settings => (localStorage.phoneApp = settings), JSON.stringify({ universallink }))
  await page.reload()
  await press(page, 'Cerrar sesión')
  await signIn(page, 'collaborator@example.com', system.password)
  await page.waitForURL('**/inicio-profesional')
  const link = universallink + (await linkFor('teresa.roldan@example.com'))
  await page.evaluate(address => window.phoneAppPlayer!.openLink(address), link)
  await press(page, 'Cerrar sesión')
  await page.getByRole('heading', { name: 'Únete al equipo' }).waitFor()
})

it('an invited trainer joins the team, and the invitation cannot be used again', async () => {
  const link = await linkFor('teresa.roldan@example.com')
  const page = await system.visit(link)
  await page.setInputFiles('input[type=file] >> nth=0', 'public/img/undraw_personal_trainer.png')
  await page.getByRole('button', { name: 'Quitar' }).waitFor()
  await type(page, 'Contraseña', NEW_PASSWORD)
  await system.refuse('createCollaborator', 'Ahora no se puede')
  await press(page, 'Crear mi cuenta')
  await page.getByText('Ahora no se puede').waitFor()
  await press(page, 'Crear mi cuenta')
  await page.waitForURL('**/inicio-profesional')
  await page.waitForFunction(() => document.title.includes('Moreno Coaching'))
  const { _id: userId } = db.Users.findOne({ email: 'teresa.roldan@example.com' })!
  await expect.poll(() => db.Activity.findOne({ userId })?.timeZone).toBe('Europe/Madrid')

  const secondVisit = await system.visit(link)
  await secondVisit.getByText('Esta invitación ya no es válida').waitFor()
})

describe('a new trainer', () => {
  it('registers, signs out during the onboarding, and completes it on another device with own colors', async () => {
    const email = 'nueva@example.com'
    const page = await system.visit('/register', { phone: true })
    await type(page, 'Nombre de tu negocio', 'Demo')
    await type(page, 'Tu correo electrónico', email)
    await type(page, 'Contraseña', NEW_PASSWORD)
    await page.getByRole('checkbox', { name: /Acepto/ }).press('Space')
    await page.getByRole('checkbox', { name: /novedades/ }).press('Space')
    await press(page, 'Crear mi cuenta')
    await page.getByText('ya está en uso').waitFor()
    await type(page, 'Nombre de tu negocio', 'Nueva Vida')
    await system.refuse('createProfessional', 'Ahora no se puede')
    await press(page, 'Crear mi cuenta')
    await page.getByText('Ahora no se puede').waitFor()
    await press(page, 'Crear mi cuenta')
    await page.waitForURL('**/completar-perfil-profesional')
    const stored = db.Professionals.findOne({ 'personalData.email': email })
    expect(stored?.consents).toMatchObject({ terms: true, communications: true })

    await press(page, 'Continuar')
    await page.getByText('Escribe tu nombre.').waitFor()
    await type(page, 'Nombre', 'Eva')
    await type(page, 'Apellidos', 'Ruiz')
    await page.reload()
    await page.getByLabel('¿Cuántos clientes tienes?').selectOption('25-50')
    await page.getByLabel('¿A qué te dedicas?').selectOption('nutrition')
    await press(page, 'Continuar')
    await press(page, 'Continuar')
    await page.getByLabel('Elegir mis propios colores').press('Space')
    const color = page.getByLabel('Color principal').last()
    await color.fill('#7c3aed')
    await color.press('Tab')
    // Going back would cancel the upload.
    let mayGoBack = true
    await page.route('**/upload/Images/**', async route => {
      mayGoBack = await page.getByRole('button', { name: 'Atrás' }).isEnabled()
      await route.continue()
    })
    await page.setInputFiles('input[type=file] >> nth=0', 'public/img/logo-senvara-3.0.png')
    await page.getByRole('button', { name: 'Quitar' }).waitFor()
    expect(mayGoBack).toBe(false)
    await page.reload()
    await press(page, 'Continuar')
    await page.getByText('Paso 2 de 4').first().waitFor()
    await press(page, 'Continuar')
    await page.getByRole('button', { name: 'Quitar' }).waitFor()
    expect(await color.inputValue()).toBe('#7c3aed')
    await press(page, 'Continuar')
    await page.waitForURL(/step=3/)
    await page.goBack()
    await page.getByText('Paso 3 de 4').first().waitFor()
    await press(page, 'Atrás')
    await page.getByText('Paso 2 de 4').first().waitFor()
    await press(page, 'Cerrar sesión')
    await page.waitForURL('**/acceso-profesionales')

    const elsewhere = await system.visit('/acceso-profesionales')
    await signIn(elsewhere, email, NEW_PASSWORD)
    await elsewhere.waitForURL('**/completar-perfil-profesional')
    expect(await elsewhere.getByLabel('Nombre', { exact: true }).inputValue()).toBe('Eva')
    expect(await elsewhere.getByLabel('¿A qué te dedicas?').inputValue()).toBe('nutrition')
    await press(elsewhere, 'Continuar')
    await elsewhere.getByText('Paso 2 de 4').first().waitFor()
    await press(elsewhere, 'Continuar')
    expect(await elsewhere.getByLabel('Color principal').last().inputValue()).toBe('#7c3aed')
    await elsewhere.getByRole('button', { name: 'Cambiar', exact: true }).waitFor()
    // A stored logo can only be replaced.
    expect(await elsewhere.getByRole('button', { name: 'Quitar' }).count()).toBe(0)
    await press(elsewhere, 'Continuar')
    await press(elsewhere, 'Terminar')
    await elsewhere.getByText('Escribe un teléfono válido.').waitFor()
    await type(elsewhere, 'Fecha de nacimiento', '23/04/1990')
    await elsewhere.locator('input[type=tel]').fill('612 34 56 78')
    const left = await elsewhere.context().newPage()
    await left.goto(system.address('/completar-perfil-profesional'))
    await type(left, 'Nombre', 'Eva María')
    await press(elsewhere, 'Terminar')
    await elsewhere.waitForURL('**/inicio-profesional')
    await left.getByText('Lo que has escrito aquí no se ha guardado').waitFor()
    const brand = () => getComputedStyle(document.documentElement).getPropertyValue('--brand').trim()
    expect(await elsewhere.evaluate(brand)).toBe('#7c3aed')
    await elsewhere.locator('header img[src*="/Images/"], nav img[src*="/Images/"]').first().waitFor()

    await press(elsewhere, 'Cambiar el correo')
    await elsewhere.getByRole('heading', { name: 'Correo para iniciar sesión' }).waitFor()
    await elsewhere.goBack()
    await elsewhere.getByRole('link', { name: 'Crea un plan' }).click()
    await elsewhere.getByRole('button', { name: 'Conectar mi cuenta' }).waitFor()

    await elsewhere.getByRole('link', { name: 'Clientes' }).first().click()
    await elsewhere.getByText('Añade a tu primer cliente').waitFor()
    await elsewhere.getByText('Marcos Ejemplo').waitFor()
  })

  it('registers with an email first, and names the business later', async () => {
    const page = await system.visit('/acceso-usuarios-plataforma')
    await type(page, 'Tu correo electrónico', 'client@example.com')
    await page.getByRole('checkbox', { name: /Acepto/ }).press('Space')
    await press(page, 'Continuar')
    await page.getByText('Ya existe una cuenta').waitFor()
    await type(page, 'Tu correo electrónico', 'segunda@example.com')
    await press(page, 'Continuar')
    await type(page, 'Nombre y apellidos', 'Ana María López')
    await type(page, 'Contraseña', NEW_PASSWORD)
    await press(page, 'Crear mi cuenta')
    await page.waitForURL('**/completar-perfil')

    await type(page, 'Nombre de tu negocio', 'Ana Fit')
    await press(page, 'Continuar')
    await page.getByText('Paso 2 de 4').first().waitFor()
    await press(page, 'Atrás')
    await type(page, 'Nombre de tu negocio', 'D emo')
    await press(page, 'Continuar')
    await page.getByText('Este nombre ya está en uso').waitFor()
    await type(page, 'Nombre de tu negocio', 'Ana Fit')
    await system.refuse('updateProfStage2Heavy', 'Ahora no se puede')
    await press(page, 'Continuar')
    await type(page, 'Fecha de nacimiento', '23/04/1990')
    await page.locator('input[type=tel]').fill('612 34 56 78')
    await press(page, 'Continuar')
    await page.getByLabel('Entrenamiento personal').press('Space')
    await press(page, 'Continuar')
    await press(page, 'Terminar')
    await page.getByText('Elige con cuántos clientes').waitFor()
    await page.getByLabel('10-25 clientes').press('Space')
    await press(page, 'Terminar')
    await page.waitForURL('**/inicio-profesional')
    const stored = db.Professionals.findOne({ 'personalData.subdomain': 'anafit' })
    expect(stored).toMatchObject({
      personalData: { name: 'Ana', surname: 'María López', phone: '612345678', businessNumber: '10-25' },
      registerInfo: { registerType: 'B' },
      consents: { terms: true, communications: false },
    })

    const theme = page.getByRole('dialog', { name: 'Personaliza tu app' })
    await theme.getByRole('radio', { name: /4$/ }).press('Space')
    await theme.getByRole('button', { name: 'Guardar' }).click()
    await theme.waitFor({ state: 'hidden' })
    const brand = () => page.evaluate(() => document.documentElement.style.getPropertyValue('--brand'))
    expect(await brand()).toBe('#ff9513')
    await page.reload()
    await expect.poll(brand).toBe('#ff9513')
    expect(await theme.count()).toBe(0)
  })
})
