import { expect, it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

it('writes a form, sends it, has it answered on a phone across a reload, and reads the answers', async () => {
  const trainer = await visit('/biblioteca/formularios', { as: 'professional' })
  const press = (name: string | RegExp) => trainer.getByRole('button', { name }).last().click()
  await press('Nuevo formulario')
  await trainer.getByLabel('Nombre').fill('Antes del viaje')
  for (const question of ['¿Adónde vas?', '¿Y qué más?', '¿Y qué más?']) {
    await trainer.getByLabel('Nueva pregunta').fill(question)
    await press('Añadir')
  }
  // Moves the last one up; then the first of the two equal ones goes.
  await trainer.locator('.sort-handle').nth(2).press('ArrowUp')
  await trainer.locator('.sort-handle').nth(1).press('ArrowUp')
  await trainer.locator('.removeQuestion').first().click()
  await trainer.getByLabel('Nueva pregunta').fill('¿Cuánto tiempo?')
  await refuse('addFormQuestions', 'Ahora no puede ser')
  await press('Guardar')
  await trainer.getByText('Ahora no puede ser').waitFor()
  await press('Guardar')
  await trainer.getByText('El formulario se ha guardado.').waitFor()

  await trainer.goto(trainer.url().replace('/biblioteca/formularios', '/clientes/sampleClient01/informacion'))
  await trainer.locator('#formOptions').click()
  await trainer.getByRole('option', { name: 'Antes del viaje' }).click()
  await trainer.locator('#sendInitialForm').click()
  await trainer.locator('li', { hasText: 'Antes del viaje' }).getByText('Enviado, a la espera').waitFor()

  const client = await visit('/inicio', { as: 'client', phone: true })
  await client.getByRole('link', { name: /Antes del viaje/ }).click()
  const questions = client.locator('main label')
  await expect
    .poll(() => questions.allInnerTexts())
    .toEqual(['1. ¿Adónde vas?', '2. ¿Y qué más?', '3. ¿Cuánto tiempo?'])
  await client.locator('#answer0').fill('A Menorca')
  await client.locator('#answer2').fill('Dos semanas')
  await client.reload()
  expect(await client.locator('#answer0').inputValue()).toBe('A Menorca')
  await client.locator('#saveInitialForm').click()
  await client.getByText('Queda 1 pregunta sin responder.').waitFor()
  await client.getByRole('button', { name: 'Sí, enviar' }).click()
  await client.getByText('Tu entrenador ya puede leerlas.').waitFor()
  await expect.poll(() => client.getByRole('link', { name: /Antes del viaje/ }).count()).toBe(0)

  await trainer.getByRole('button', { name: /respuestas: Antes del viaje/ }).click()
  await trainer.getByText('A Menorca').waitFor()
})

it('is filled in together with the client, and loses nothing when one thinks twice', async () => {
  const page = await visit('/clientes/sampleClient01/informacion', { as: 'professional' })
  const press = (name: string | RegExp) => page.getByRole('button', { name }).last().click()
  await page.locator('#formOptions').click()
  await page.getByRole('option', { name: /Hábitos de alimentación/ }).click()
  await page.locator('#showForm').click()
  await press('Rellenar con el cliente')
  await page.locator('#answer1').fill('Al melón')
  await press('Guardar respuestas')
  await press('No, volver')
  await press('Cerrar')
  await press('Seguir editando')
  expect(await page.locator('#answer1').inputValue()).toBe('Al melón')
  await press('Guardar respuestas')
  await press('Sí, enviar')
  await page.getByText('Las respuestas están en la ficha del cliente.').waitFor()
  await page.getByText('Respondido por el profesional').waitFor()
})

it('uploads a document for some, gives it to one client more, and takes it back', async () => {
  const trainer = await visit('/biblioteca/documentos', { as: 'professional' })
  const press = (name: string | RegExp) => trainer.getByRole('button', { name }).last().click()
  await press('Nuevo documento')
  const file = { name: 'Rutina de viaje.txt', mimeType: 'text/plain', buffer: Buffer.from('20 sentadillas') }
  await trainer.locator('input[type=file]').first().setInputFiles(file)
  await expect.poll(() => trainer.getByLabel('Nombre').inputValue()).toBe('Rutina de viaje')
  await press('Guardar')
  await trainer.getByText('El documento ya está en la biblioteca.').waitFor()

  const client = await visit('/documentos', { as: 'client', phone: true })
  await client.getByText('Guía de bienvenida').waitFor()
  const shown = client.getByRole('button', { name: 'Rutina de viaje' })
  expect(await shown.count()).toBe(0)

  await trainer.goto(trainer.url().replace('/biblioteca/documentos', '/clientes/sampleClient01/documentos'))
  await press('Dar un documento')
  const row = trainer.getByRole('row', { name: /Rutina de viaje/ })
  await row.getByRole('button', { name: 'Dar acceso' }).click()
  await trainer.getByText('El cliente ya puede ver el documento.').waitFor()
  const [opened] = await Promise.all([client.context().waitForEvent('page'), shown.click()])
  await expect.poll(() => opened.locator('body').innerText()).toBe('20 sentadillas')

  await row.getByRole('button', { name: 'Quitar el acceso' }).click()
  await press('Sí, quitar')
  await expect.poll(() => shown.count()).toBe(0)
})

it('lets the owner correct and approve what a collaborator has handed in', async () => {
  const trainer = await visit('/biblioteca/validar', { as: 'professional' })
  const press = (name: string | RegExp) => trainer.getByRole('button', { name }).last().click()
  await trainer.getByText('Pliometría para empezar').click()
  await trainer.locator('#nameVS').fill('Pliometría sin miedo')
  await refuse('validateVideoSession', 'Ahora no puede ser')
  await press('Aprobar')
  await press('Sí, aprobar')
  await trainer.getByText('Ahora no puede ser').waitFor()
  await trainer.getByRole('row', { name: /Pliometría sin miedo/ }).waitFor({ state: 'attached' })
  await press('Aprobar')
  await press('Sí, aprobar')
  await trainer.getByText('El vídeo ya está en la biblioteca.').waitFor()
  await expect.poll(() => trainer.getByRole('row', { name: /Pliometría/ }).count()).toBe(0)

  await trainer.getByRole('link', { name: 'Vídeos' }).click()
  await trainer.getByPlaceholder('Busca un vídeo').fill('pliometria')
  await trainer.getByRole('button', { name: /Pliometría sin miedo.*fuerza/s }).waitFor()
})

it('lets a collaborator go on with a change that waits, and take it back', async () => {
  transaction(() =>
    db.Professionals.change('sampleProfessional', owner =>
      Object.assign(owner.preferences!.colab!, { validateContent: true }),
    ),
  )
  const page = await visit('/biblioteca/documentos', { as: 'collaborator' })
  const press = (name: string | RegExp) => page.getByRole('button', { name }).last().click()
  const approved = page.getByText('Lista de la compra para toda la familia')
  const name = page.locator('#documentName')
  await approved.click()
  await name.fill('Lista corta')
  await press('Guardar')
  await page.getByText(/cuando lo apruebe/).waitFor()
  await approved.click()
  await expect.poll(() => name.inputValue()).toBe('Lista corta')
  await press('Retirar')
  await press('Sí, eliminar')
  await approved.click()
  await expect.poll(() => name.inputValue()).toBe('Lista de la compra para toda la familia')
})
