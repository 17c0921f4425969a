import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import { db, transaction } from '../server/store/store'
import { startSystem } from './system'

const system = startSystem()

const press = (page: Page, name: string) => page.getByRole('button', { name }).last().click()
const addClient = async (page: Page, way: string, [email, name, surname]: [string, string, string]) => {
  await press(page, 'Añadir cliente')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: way }).click()
  await dialog.getByLabel('Correo').fill(email)
  await dialog.getByLabel('Nombre').fill(name)
  await dialog.getByLabel('Apellidos').fill(surname)
  return dialog
}

it('a trainer adds a client with a tag, whose automations run, and sees who has the tag before deleting it', async () => {
  const page = await system.visit('/clientes/etiquetas', { as: 'professional' })
  await press(page, 'Nueva etiqueta')
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('Etiqueta').fill(' ONLINE ')
  await dialog.getByRole('button', { name: 'Crear' }).click()
  await dialog.getByText('Ya tienes una etiqueta con este nombre.').waitFor()
  await dialog.getByLabel('Etiqueta').fill("L'Horta")
  await dialog.getByRole('button', { name: 'Crear' }).click()
  await dialog.getByText('Una etiqueta no puede llevar comillas').waitFor()
  await dialog.getByLabel('Etiqueta').fill(' Verano ')
  await dialog.getByLabel('Definir los servicios').check()
  await dialog.getByRole('button', { name: 'Selecciona' }).click()
  await dialog.getByLabel('Nutrición', { exact: true }).check()
  await dialog.getByLabel('Empezar un programa').check()
  await dialog.getByRole('button', { name: 'Crear' }).click()
  await dialog.getByText('Elige cuándo empieza.').waitFor()
  await dialog.getByRole('combobox', { name: 'Programa de entrenamiento' }).click()
  await page.getByRole('option', { name: 'Fuerza desde cero' }).click()
  await dialog.getByLabel('Empieza').selectOption('El mismo día')
  await dialog.getByRole('button', { name: 'Crear' }).click()
  await page.getByText('Etiqueta «verano» creada').waitFor()

  await page.getByRole('main').getByRole('link', { name: 'Clientes' }).click()
  await addClient(page, 'Sin invitación', ['nora@example.com', 'Nora', 'Vega'])
  await dialog.getByLabel('Etiqueta').click()
  await page.getByRole('option', { name: 'verano' }).click()
  await dialog.getByRole('button', { name: 'Continuar' }).click()
  await dialog.getByText('La etiqueta tiene automatizaciones').waitFor()
  await dialog.getByRole('button', { name: 'Añadir cliente' }).click()
  await press(page, 'Ir a la ficha de Nora')
  await page.waitForURL('**/informacion')
  await page.getByText('verano').first().waitFor()
  await page.getByRole('link', { name: 'Calendario' }).first().click()
  await page
    .getByText(/^Fuerza desde cero/)
    .first()
    .waitFor()

  await page.goto(system.address('/clientes/etiquetas'))
  await page.getByRole('row', { name: 'verano 1 Sí' }).getByRole('button', { name: 'Eliminar' }).click()
  await page.getByText('Clientes con esta etiqueta: 1').waitFor()
  await page.getByText('Los enlaces de registro que ya has enviado').waitFor()
  await press(page, 'Eliminar verano')
  await page.getByText('Etiqueta eliminada').waitFor()
  expect(await page.getByRole('row', { name: 'verano' }).count()).toBe(0)
})

it('a trainer tags many clients, and first sees what the automations do and how many sessions they add', async () => {
  // Removes the tags of a client whose service has not started yet. When the client gets the new tag, the page asks
  // whether to start the service.
  transaction(() => {
    db.Clients.change('sampleClient06', client => void (client.tags = []))
    const { _id: _, ...strength } = db.Tags.findOne({ name: 'fuerza' })!
    const replacing: Automation = { type: 'clientTags', tags: ['fuerza'], overWriteTags: true }
    db.Tags.insert({ ...strength, name: 'solo fuerza', automations: [replacing] })
  })
  const page = await system.visit('/clientes', { as: 'professional' })
  await page.getByRole('checkbox', { name: 'Seleccionar todos' }).check({ force: true })
  await press(page, 'Asignar etiquetas')
  const dialog = page.getByRole('dialog', { name: 'Asignar etiquetas' })
  await dialog.getByLabel('Etiquetas').click()
  await page.getByRole('option', { name: 'solo fuerza' }).click()
  await dialog.getByText('El cliente perderá las etiquetas que ya tenga.').waitFor()
  await dialog.getByText('Fuerza desde cero').waitFor()
  await page.keyboard.press('Escape')
  const tagged = () => db.Clients.count({ tags: 'fuerza' })
  const before = tagged()
  await dialog.getByRole('button', { name: 'Asignar etiquetas' }).click()
  const question = page.getByRole('alertdialog')
  await question.getByText(/Entran hasta \d\d sesiones en la agenda \(1 por persona\)/).waitFor()
  await question.getByRole('button', { name: 'Volver' }).click()
  await question.waitFor({ state: 'hidden' })
  expect(tagged()).toBe(before)
  await dialog.getByRole('button', { name: 'Asignar etiquetas' }).click()
  await question.getByRole('button', { name: 'Asignar' }).click()
  await expect.poll(tagged).toBeGreaterThan(before)
  await question.getByText(/esperan? a que empiece/).waitFor()
})

it('a trainer changes a client’s tags, and first sees which groups the client enters and leaves', async () => {
  transaction(() => {
    const { _id: _, ...tag } = db.Tags.findOne({ name: 'online' })!
    for (const name of ["l'horta", "l'eixample"]) db.Tags.insert({ ...tag, name, automations: [] })
    db.Clients.change('sampleClient02', client => void (client.tags = ['online', "l'horta"]))
    const owner = db.CommunityGroups.findOne('sampleGroupAll')!.owner
    for (const [name, tagsLogic, tags] of [
      ['Barra', 'or', ['fuerza']],
      ['Barra en casa', 'and', ['fuerza', 'online']],
      ['Barra en sala', 'and', ['fuerza', 'presencial']],
    ] as const)
      db.CommunityGroups.insert({ name, owner, tagsLogic, tags: [...tags] })
  })
  const page = await system.visit('/clientes/sampleClient02/informacion', { as: 'professional' })
  await page.getByRole('button', { name: 'Editar' }).first().click()
  const editor = page.getByRole('dialog', { name: 'Editar perfil' })
  const effects = editor.getByRole('status')
  const addTag = async (name: string) => {
    await editor.getByLabel('Etiquetas').click()
    await page.getByRole('option', { name, exact: true }).click()
    await page.keyboard.press('Escape')
  }
  await addTag('fuerza')
  await effects.getByText('Barra, Barra en casa', { exact: true }).waitFor()
  await editor.getByRole('button', { name: 'Guardar' }).click()
  await editor.waitFor({ state: 'hidden' })

  await page.getByRole('button', { name: 'Editar' }).first().click()
  await addTag('online')
  await effects.getByText(/^Deja estos grupos/).waitFor()
  await effects.getByText('Barra en casa', { exact: true }).waitFor()
  // The client keeps an old tag with an apostrophe, but cannot get another one.
  expect(db.Clients.findOne('sampleClient02')!.tags).toContain("l'horta")
  await editor.getByLabel('Etiquetas').click()
  const refused = page.getByRole('option', { name: /l'eixample.*no puede llevar comillas/, disabled: true })
  await refused.waitFor()
})

it('a trainer sends an invitation on a phone after a first attempt fails, and finds it in the list', async () => {
  const page = await system.visit('/clientes', { as: 'professional', phone: true })
  const dialog = await addClient(page, 'Enviar una invitación', ['iris@example.com', 'Iris', 'Ballester'])
  await dialog.getByRole('button', { name: 'Continuar' }).click()
  await system.refuse('addGuest', 'El correo no responde')
  await dialog.getByRole('button', { name: 'Enviar invitación' }).click()
  await page.getByText('El correo no responde').waitFor()
  await dialog.getByRole('button', { name: 'Enviar invitación' }).click()
  await page.getByText('Invitación enviada').waitFor()
  await page.getByText('Iris Ballester').waitFor()
  const [mail] = await system.mails()
  expect(mail).toMatchObject({ to: 'iris@example.com' })
  expect(mail!.links[0]).toContain('/checkout-form/demo?product=invitation&email=iris%40example.com')
})

it('a trainer offers a plan to a new client, who chooses a password and is signed in', async () => {
  const page = await system.visit('/clientes', { as: 'professional' })
  const dialog = await addClient(page, 'Ofrecer un plan', ['noa@example.com', 'Noa', 'Prieto'])
  expect(await dialog.getByRole('button', { name: 'Continuar' }).isDisabled()).toBe(true)
  await dialog.getByLabel('Plan').selectOption({ label: 'Runners -- 39,90 € al mes' })
  await dialog.getByRole('button', { name: 'Continuar' }).click()
  await dialog.getByRole('button', { name: 'Enviar invitación' }).click()
  // The new client appears in the list, and is assigned to the trainer who has sent the offer.
  await page.getByRole('row', { name: /Noa Prieto.*Plan por pagar.*Laura Moreno/ }).waitFor()

  const mail = (await system.mails()).find(({ to }) => to === 'noa@example.com')
  const visitor = await system.visit(new URL(mail!.links[0]!).pathname)
  await visitor.getByLabel(/contraseña nueva/i).fill('my own password')
  await visitor.keyboard.press('Enter')
  await visitor.waitForURL('**/inicio')
})
