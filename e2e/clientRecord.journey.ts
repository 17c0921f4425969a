import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { closeNotice } from './notice'
import { completeInvitedSignUp } from './signUpSteps'
import { startSystem } from './system'

const system = startSystem()

const recordOf = (number: string) => `/clientes/sampleClient${number}/informacion`
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })

/** Navigates within the app, as a click on a link does: the page is not loaded again. */
const navigateTo = (page: Page, path: string) =>
  page.evaluate(target => {
    history.pushState({ ...history.state, current: target }, '', target)
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
  }, path)

describe('the record of a client', () => {
  it('a trainer edits a profile, and the next client’s profile contains none of its values', async () => {
    const page = await system.visit(recordOf('01'), { as: 'professional' })
    await page.getByRole('button', { name: 'Editar' }).first().click()
    const editor = dialog(page, 'Editar perfil')
    await editor.getByLabel('Teléfono').fill('+34 600 000 001')
    await editor.getByLabel('Híbrido').check()
    await editor.getByText('El cliente también lo lee.').waitFor()
    await system.refuse('updateClientAccount', 'Ahora no se puede')
    await editor.getByRole('button', { name: 'Guardar' }).click()
    await page.getByText('Ahora no se puede').waitFor()
    expect(await editor.getByLabel('Teléfono').inputValue()).toBe('+34 600 000 001')
    await editor.getByRole('button', { name: 'Guardar' }).click()
    await closeNotice(page, 'El perfil está actualizado.')
    await page.getByRole('link', { name: '+34 600 000 001' }).waitFor()

    await page.getByRole('tab', { name: 'Pagos' }).click()
    await navigateTo(page, recordOf('02'))
    await page.getByRole('heading', { name: 'James Whitfield' }).waitFor()
    expect(await page.getByRole('tab', { name: 'Perfil' }).getAttribute('aria-selected')).toBe('true')
    await page.getByRole('button', { name: 'Editar' }).first().click()
    expect(await editor.getByLabel('Nombre').inputValue()).toBe('James')
    expect(await editor.getByLabel('Teléfono').inputValue()).not.toBe('+34 600 000 001')
  })

  it('two trainers edit the same field, and the second one chooses which value stays', async () => {
    const [one, other] = await Promise.all([
      system.visit(recordOf('03'), { as: 'professional' }),
      system.visit(recordOf('03'), { as: 'professional' }),
    ])
    const edit = async (page: Page, phone: string) => {
      const editor = dialog(page, 'Editar perfil')
      await editor.getByLabel('Teléfono').fill(phone)
      return editor
    }
    for (const page of [one, other]) await page.getByRole('button', { name: 'Editar' }).first().click()
    const [first, second] = [await edit(one, '600 000 001'), await edit(other, '600 000 002')]
    await first.getByLabel('Altura').fill('171')
    await first.getByRole('button', { name: 'Guardar' }).click()
    await closeNotice(one, 'El perfil está actualizado.')

    await second.getByRole('button', { name: 'Guardar' }).click()
    await other.getByText('Ahora pone: 600 000 001').waitFor()
    await other.getByRole('button', { name: 'Guardar lo mío' }).click()
    await closeNotice(other, 'El perfil está actualizado.')
    await one.getByRole('link', { name: '600 000 002' }).waitFor()
    await one.getByText('171').first().waitFor()
  })

  it('a trainer can edit a profile only after all of it has loaded', async () => {
    const page = await system.visit('/clientes', { as: 'professional' })
    let release = () => {}
    const released = new Promise<void>(resolve => (release = resolve))
    await page.routeWebSocket('**/socket', socket => {
      const server = socket.connectToServer()
      socket.onMessage(message => {
        if (!String(message).includes('clientProfileByID')) return server.send(message)
        void released.then(() => server.send(message))
      })
    })
    await page.reload()
    await page.getByText('James Whitfield').first().waitFor()
    await navigateTo(page, recordOf('02'))
    await page.getByText('Cargando…').last().waitFor()
    expect(await page.getByRole('button', { name: 'Editar' }).count()).toBe(0)
    release()
    await page.getByRole('button', { name: 'Editar' }).first().click()
    expect(await dialog(page, 'Editar perfil').getByLabel('Teléfono').inputValue()).not.toBe('')
  })

  it('a trainer sets the date on which a guest is archived, and removes it again', async () => {
    const page = await system.visit(recordOf('09'), { as: 'professional' })
    await page.getByText('Sin fecha').waitFor()
    await page.getByRole('button', { name: 'Editar' }).first().click()
    const editor = dialog(page, 'Editar perfil')
    await editor.getByLabel('Fecha de archivado').fill('31/12/2099')
    await editor.getByRole('button', { name: 'Guardar' }).click()
    await closeNotice(page, 'El perfil está actualizado.')
    await page.getByText('31/12/2099').first().waitFor()
    await page.getByRole('button', { name: 'Editar' }).first().click()
    await editor.getByRole('button', { name: 'Mantener activo' }).click()
    await closeNotice(page, 'El cliente sigue activo.')
    expect(await editor.getByLabel('Fecha de archivado').inputValue()).toBe('')
    await editor.getByRole('button', { name: 'Cancelar' }).click()
    await page.getByText('Sin fecha').waitFor()
  })

  it('a trainer lowers the chat limit, which also lowers the number of remaining messages', async () => {
    const page = await system.visit(recordOf('03'), { as: 'professional' })
    for (const [wrong, typed, shown] of [
      ['2.7', '2', 'Mensajes que le quedan: 2'],
      ['-7', '-1', 'Mensajes al mes: Sin límite'],
    ] as const) {
      await page.locator('#editConfigChatBtn').click()
      for (const text of [wrong, typed]) {
        await page.getByLabel('Mensajes al mes').fill(text)
        await page.locator('#saveConfigChatBtn').click()
        if (text === wrong) await page.getByText('Has escrito').waitFor()
      }
      await page.getByText(shown).waitFor()
    }
  })

  it('a trainer adds a note while the server restarts, discards another one, and searches the notes', async () => {
    const page = await system.visit(recordOf('02'), { as: 'professional' })
    await page.getByRole('button', { name: 'Notas' }).click()
    const notes = dialog(page, 'Notas')
    await notes.getByRole('button', { name: 'Nueva nota' }).click()
    await notes.getByLabel('Nueva nota').fill('Rodilla: <b>sin saltos</b>')
    await system.refuse('addNote', 'Inténtalo más tarde')
    await notes.getByRole('button', { name: 'Guardar' }).click()
    await page.getByText('Inténtalo más tarde').waitFor()
    await system.stopServerDuring(() => notes.getByRole('button', { name: 'Guardar' }).click())
    await closeNotice(page, 'La nota está guardada.')
    await notes.getByText('Rodilla: <b>sin saltos</b>').waitFor()
    await notes.getByRole('button', { name: 'Nueva nota' }).click()
    await page.keyboard.type('Codo bien')
    await notes.getByRole('button', { name: 'Cancelar' }).click()
    await page.getByRole('button', { name: 'Descartar' }).click()
    await notes.getByRole('button', { name: 'Nueva nota' }).click()
    await notes.getByLabel('Nueva nota').fill('Hombro bien')
    await notes.getByRole('button', { name: 'Guardar' }).click()
    await notes.getByPlaceholder('Buscar en las notas').fill('RODILLA')
    await notes.getByText('Rodilla').waitFor()
    await notes.getByPlaceholder('Buscar en las notas').fill('codo')
    await notes.getByText('Ninguna nota contiene ese texto.').waitFor()
  })

  it('a trainer corrects an email and gives access again, and the client signs up with the new link', async () => {
    const page = await system.visit(recordOf('12'), { as: 'professional' })
    const giveAccess = async (email: string) => {
      await page.getByRole('button', { name: 'Dar acceso a la app' }).click()
      await dialog(page, 'Dar acceso a la app').getByText(email).waitFor()
      await dialog(page, 'Dar acceso a la app').getByRole('button', { name: 'Enviar' }).click()
      await closeNotice(page, 'Has invitado a Hugo Peña!')
      const [mail] = await system.mails()
      expect(mail).toMatchObject({ to: email })
      const { pathname, search } = new URL(mail!.links[0]!)
      return pathname + search
    }
    const linkToFormerEmail = await giveAccess('hugo.pena@example.com')
    await page.getByRole('button', { name: 'Editar' }).first().click()
    const editor = dialog(page, 'Editar perfil')
    const email = editor.getByLabel('Correo electrónico')
    await email.fill('client@example.com')
    await page.keyboard.press('Enter')
    await page.getByText('Un cliente de tu equipo ya usa este correo.').waitFor()
    await email.fill('hugo@example.com')
    await page.keyboard.press('Enter')
    await closeNotice(page, 'El perfil está actualizado.')

    const invited = await system.visit(linkToFormerEmail, { phone: true })
    await invited.getByText('Este enlace ya se ha utilizado').waitFor()
    await invited.goto(system.address(await giveAccess('hugo@example.com')))
    await invited.getByRole('img', { name: 'Moreno Coaching' }).waitFor()
    await invited.getByLabel('Contraseña nueva').fill('una clave buena')
    await page.getByRole('button', { name: 'Editar' }).first().click()
    await email.fill('too.late@example.com')
    await editor.getByLabel('Teléfono').fill('600 000 012')
    await invited.keyboard.press('Enter')
    await invited.waitForURL('**/checkout-form/demo?**')
    await editor.getByText('ya entra con este correo').waitFor()
    expect(await email.inputValue()).toBe('hugo@example.com')
    await editor.getByRole('button', { name: 'Guardar' }).click()
    await page.getByRole('link', { name: '600 000 012' }).waitFor()
    await completeInvitedSignUp(invited)
    await invited.waitForURL('**/inicio')
    await page.getByRole('button', { name: 'Dar acceso a la app' }).waitFor({ state: 'detached' })
  })

  it('a client follows a link from a mail, and sees the brand of the business before signing in', async () => {
    const phone = await system.visit('/mi-suscripcion?subdomain=demo', { phone: true })
    await phone.getByRole('img', { name: 'Moreno Coaching' }).waitFor()
  })

  it('a client opens the address of a record, and is redirected to the home page', async () => {
    const page = await system.visit(recordOf('01'), { as: 'client' })
    await page.waitForURL(system.address('/inicio'))
  })

  it('a trainer reads a colleague’s chat with the client, and the answers to a form, on a phone', async () => {
    const page = await system.visit(recordOf('01'), { as: 'professional', phone: true })
    await page.getByRole('button', { name: 'Diego Navarro' }).click()
    await page.getByRole('menuitem', { name: 'Ver el chat' }).click()
    await dialog(page, 'Historial del chat').getByText('Perfecto').waitFor()
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'Ver respuestas: Formulario inicial' }).click()
    await dialog(page, 'Formulario inicial').getByText('Correr la media maratón').waitFor()
  })
})
