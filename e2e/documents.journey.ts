import { expect, it } from 'vitest'
import { PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, refuse, address } = startSystem()

it('a trainer sends a form, a client answers it on a phone after a reload, and the trainer reads the answers', async () => {
  const trainer = await visit('/biblioteca/formularios', { as: 'professional' })
  const press = (name: string | RegExp) => trainer.getByRole('button', { name }).last().click()
  await press('Nuevo formulario')
  await trainer.getByLabel('Nombre').fill('Antes del viaje')
  for (const question of ['¿Adónde vas?', '¿Y qué más?', '¿Y qué más?']) {
    await trainer.getByLabel('Nueva pregunta').fill(question)
    await press('Añadir')
  }
  // Moves the last question to the top, and deletes it there. The other question with the same text must stay.
  await trainer.locator('.sort-handle').nth(2).press('ArrowUp')
  await trainer.locator('.sort-handle').nth(1).press('ArrowUp')
  await trainer.locator('.removeQuestion').first().click()
  await trainer.getByLabel('Nueva pregunta').fill('¿Cuánto tiempo?')
  await refuse('addFormQuestions', 'Ahora no puede ser')
  await press('Crear')
  await trainer.getByText('Ahora no puede ser').waitFor()
  await press('Crear')
  await trainer.getByText('El formulario se ha guardado.').waitFor()
  expect(await trainer.locator('#grid-forms .open-row').first().innerText()).toContain('Antes del viaje')

  await trainer.goto(trainer.url().replace('/biblioteca/formularios', '/clientes/sampleClient01/informacion'))
  await trainer.locator('#formOptions').click()
  await trainer.getByRole('option', { name: 'Antes del viaje' }).click()
  await trainer.locator('#sendInitialForm').click()
  await trainer.locator('li', { hasText: 'Antes del viaje' }).getByText('A la espera').waitFor()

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
  await answer(client, 'Enviar')
  await client.getByText('Tu entrenador ya puede leer tus respuestas.').waitFor()
  await expect.poll(() => client.getByRole('link', { name: /Antes del viaje/ }).count()).toBe(0)

  await trainer.getByRole('button', { name: /respuestas: Antes del viaje/ }).click()
  await trainer.getByText('A Menorca').waitFor()
})

it('a trainer fills in a form with a client, hesitates to send or close it, and keeps the answers', async () => {
  const page = await visit('/biblioteca/formularios', { as: 'professional' })
  page.on('dialog', dialog => void dialog.accept())
  const press = (name: string | RegExp) => page.getByRole('button', { name }).last().click()
  await press('Nuevo formulario')
  await page.getByLabel('Nombre').fill('A medias')
  await page.goto(address('/clientes/sampleClient01/informacion'))
  await page.locator('#formOptions').click()
  await page.getByRole('option', { name: /Hábitos de alimentación/ }).click()
  await page.locator('#showForm').click()
  await press('Rellenar con el cliente')
  await page.locator('#answer1').fill('Al melón')
  // This dialog is also used to write new forms. The draft of the new form "A medias" must not appear here.
  expect(await page.getByText('Sigues donde lo dejaste').count()).toBe(0)
  await press('Guardar respuestas')
  await answer(page, 'Volver')
  await press('Cerrar')
  await answer(page, 'Seguir aquí')
  expect(await page.locator('#answer1').inputValue()).toBe('Al melón')
  await press('Guardar respuestas')
  await answer(page, 'Guardar')
  await page.getByText('Las respuestas están en la ficha del cliente.').waitFor()
  await page.getByText('Respondido por el profesional').waitFor()
})

it('a trainer uploads a document, gives a client access, and removes the access again', async () => {
  const trainer = await visit('/biblioteca/documentos', { as: 'professional' })
  const press = (name: string | RegExp) => trainer.getByRole('button', { name }).last().click()
  await press('Nuevo documento')
  const file = { name: 'Rutina de viaje.txt', mimeType: 'text/plain', buffer: Buffer.from('20 sentadillas') }
  await trainer.locator('input[type=file]').first().setInputFiles(file)
  await expect.poll(() => trainer.getByLabel('Nombre').inputValue()).toBe('Rutina de viaje')
  trainer.on('dialog', dialog => void dialog.accept())
  await trainer.reload()
  await trainer.getByText('Archivo elegido').waitFor()
  await press('Crear')
  await trainer.getByText('El documento ya está en la biblioteca.').waitFor()

  const client = await visit('/documentos', { as: 'client', phone: true })
  await client.getByText('Guía de bienvenida').waitFor()
  const documentButton = client.getByRole('button', { name: 'Rutina de viaje' })
  expect(await documentButton.count()).toBe(0)

  await trainer.goto(trainer.url().replace('/biblioteca/documentos', '/clientes/sampleClient01/documentos'))
  await press('Dar un documento')
  const row = trainer.getByRole('row', { name: /Rutina de viaje/ })
  await row.getByRole('button', { name: 'Dar acceso' }).click()
  await trainer.getByText('El cliente ya puede ver el documento.').waitFor()
  const [opened] = await Promise.all([client.context().waitForEvent('page'), documentButton.click()])
  await expect.poll(() => opened.locator('body').innerText()).toBe('20 sentadillas')

  const removeAccess = row.getByRole('button', { name: 'Quitar el acceso' })
  await removeAccess.waitFor()
  const library = await visit('/biblioteca/documentos', { as: 'professional' })
  const showTo = async (audience: string) => {
    await library.getByRole('button', { name: 'Rutina de viaje' }).first().click()
    await library.getByRole('radio', { name: audience }).check()
    await library.getByRole('button', { name: 'Guardar' }).last().click()
    await library.getByText('El documento se ha guardado.').waitFor()
  }
  await showTo('Todos los clientes')
  await expect.poll(() => removeAccess.count()).toBe(0)
  await showTo('Solo los clientes que yo elija')
  await removeAccess.click()
  await answer(trainer, 'Quitar')
  await expect.poll(() => documentButton.count()).toBe(0)
})

it('the owner corrects and approves a video that a team member has submitted', async () => {
  const trainer = await visit('/biblioteca/validar', { as: 'professional' })
  const press = (name: string | RegExp) => trainer.getByRole('button', { name }).last().click()
  await trainer.getByText('Pliometría para empezar').click()
  await trainer.locator('#nameVS').fill('Pliometría sin miedo')
  await refuse('validateVideoSession', 'Ahora no puede ser')
  await press('Aprobar')
  await answer(trainer, 'Aprobar')
  await trainer.getByText('Ahora no puede ser').waitFor()
  await trainer.getByRole('row', { name: /Pliometría sin miedo/ }).waitFor({ state: 'attached' })
  await press('Aprobar')
  await answer(trainer, 'Aprobar')
  await trainer.getByText('El vídeo ya está en la biblioteca.').waitFor()
  await expect.poll(() => trainer.getByRole('row', { name: /Pliometría/ }).count()).toBe(0)

  await trainer.getByRole('link', { name: 'Vídeos' }).click()
  await trainer.getByPlaceholder('Buscar un vídeo').fill('pliometria')
  await trainer.getByRole('button', { name: /Pliometría sin miedo.*fuerza/s }).waitFor()
})

it('a team member continues a change that waits for approval, and withdraws it', async () => {
  const page = await visit('/biblioteca/documentos', { as: 'collaborator' })
  const press = (name: string | RegExp) => page.getByRole('button', { name }).last().click()
  const approved = page.getByText('Lista de la compra para toda la familia')
  const name = page.locator('#documentName')
  await approved.click()
  await name.fill('Lista corta')
  await press('Guardar')
  await page.getByText(/en cuanto se apruebe/).waitFor()
  await approved.click()
  await expect.poll(() => name.inputValue()).toBe('Lista corta')
  await press('Retirar')
  await answer(page, 'Retirar')
  await page.getByText('Retirado').waitFor()
  await approved.click()
  await expect.poll(() => name.inputValue()).toBe('Lista de la compra para toda la familia')
})

it('a team member finds the waiting items after the owner has switched off the approval', async () => {
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, owner => (owner.preferences!.colab!.validateContent = false)),
  )
  const page = await visit('/biblioteca/documentos', { as: 'collaborator' })
  await page.getByRole('link', { name: 'Contenido por validar' }).click()
  await page.getByText('Calentamiento en la piscina').waitFor()
})
