import type { Page, Route } from 'playwright-core'
import { expect, it } from 'vitest'
import { delayCalls } from './slowConnection'
import { startSystem } from './system'

const system = startSystem()

const openChat = async (page: Page, name: string) => {
  await page.locator('.selectChat', { hasText: name }).click()
  return {
    thread: page.getByRole('log', { name }),
    composer: page.getByRole('textbox', { name: 'Escribe aquí…' }),
  }
}
const write = async (composer: ReturnType<Page['getByRole']>, text: string) => {
  await composer.fill(text)
  await composer.press('Enter')
}
/** Opens the chats as the owner, and shows all clients, because the sample client is assigned to a colleague. */
const visitAsTrainer = async () => {
  const page = await system.visit('/chat', { as: 'professional' })
  await page.getByLabel('Solo mis clientes').uncheck()
  return page
}

it('a trainer finds no match among the own clients, and searches all clients', async () => {
  const page = await system.visit('/chat', { as: 'professional' })
  await page.getByPlaceholder('Buscar por nombre').fill('María García')
  await page.getByText('Nadie entre tus clientes').waitFor()
  await page.getByRole('button', { name: 'Buscar en todos' }).click()
  await page.locator('.selectChat', { hasText: 'María García' }).waitFor()
})

it('a client and a trainer exchange messages, and a refused message can be sent again', async () => {
  const [trainer, phone] = await Promise.all([
    visitAsTrainer(),
    system.visit('/chat', { as: 'client', phone: true }),
  ])
  // Delays the list of conversations: messages must be marked as read even if the client writes before the list has
  // loaded.
  await delayCalls(phone, 'allConversationsClients')
  await phone.reload()
  const client = await openChat(phone, 'Laura Moreno')
  await client.composer.click()
  await write(client.composer, '¿Mañana a las 9?\nO a las 10. https://example.com/mapa.')
  const row = trainer.locator('.selectChat.unread', { hasText: 'María García' })
  await row.getByText('¿Mañana a las 9?').waitFor()

  const { thread, composer } = await openChat(trainer, 'María García')
  expect(await thread.getByRole('link').last().getAttribute('href')).toBe('https://example.com/mapa')
  await row.waitFor({ state: 'detached' })
  await system.refuse('addMessage', 'Ahora no puede ser')
  await write(composer, 'A las 9')
  await thread.getByText('Ahora no puede ser').waitFor()
  await thread.getByRole('button', { name: 'Intentar ahora' }).click()
  await client.thread.getByRole('listitem').filter({ hasText: 'Laura Moreno Gil: A las 9' }).waitFor()
  // The client has the chat open, so the message is marked as seen. Then "back" on the phone returns to the list.
  await thread.locator('.outgoing', { hasText: 'A las 9' }).getByText('Visto').waitFor()
  await phone.goBack()
  await phone.locator('.selectChat', { hasText: 'A las 9' }).waitFor()
})

it('a trainer sends a photo and opens another chat meanwhile, and the right client receives it', async () => {
  const [trainer, phone] = await Promise.all([
    visitAsTrainer(),
    system.visit('/chat', { as: 'client', phone: true }),
  ])
  const { thread } = await openChat(phone, 'Laura Moreno')
  const photos = thread.getByRole('button', { name: 'Foto' })
  const before = await photos.count()
  await openChat(trainer, 'María García')
  await trainer.locator('#image-upload-input').setInputFiles('README.md')
  await trainer.getByText('Este archivo no es una imagen.').waitFor()
  const openAnother = async (route: Route) => {
    await openChat(trainer, 'James Whitfield')
    await route.continue()
  }
  await trainer.route('**/upload/Images/**', openAnother, { times: 1 })
  await trainer.locator('#image-upload-input').setInputFiles('public/img/wallPaper1.jpg')
  await photos.nth(before).click()
  const viewer = phone.getByRole('dialog', { name: 'Foto' }).getByRole('img')
  await viewer.waitFor()
  expect(
    await viewer.evaluate((image: HTMLImageElement) => image.decode().then(() => image.naturalWidth)),
  ).toBeGreaterThan(480)
})

it('a trainer records a voice note with a pause, which is left out, and the microphone is released', async () => {
  const page = await visitAsTrainer()
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = async () => {
      const context = new AudioContext()
      const [tone, microphone] = [context.createOscillator(), context.createMediaStreamDestination()]
      tone.connect(microphone)
      tone.start()
      Object.assign(window, { microphone })
      return microphone.stream
    }
  })
  const { thread } = await openChat(page, 'María García')
  const press = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
  await page.getByRole('button', { name: 'Grabar una nota de voz' }).click()
  await press('Grabar')
  await page.getByRole('timer').getByText('00:01').waitFor()
  await press('Pausar')
  await page.waitForTimeout(1500)
  await press('Terminar')
  await press('Enviar')
  await thread.locator('.voice-player', { hasText: '00:01' }).waitFor()
  const isLive = await page.evaluate(() => {
    const { microphone } = window as unknown as { microphone: MediaStreamAudioDestinationNode }
    return microphone.stream.getTracks().some(track => track.readyState === 'live')
  })
  expect(isLive).toBe(false)
})

it('a trainer loads older messages, and the visible ones stay in place', async () => {
  const page = await system.visit('/chat', { as: 'professional' })
  const { thread } = await openChat(page, 'James Whitfield')
  const messages = thread.locator('.chat-message')
  await messages.nth(49).waitFor()
  await thread.evaluate(list => list.scrollTo(0, 0))
  const { y } = (await messages.first().boundingBox())!
  await thread.getByRole('button', { name: 'Ver más' }).click()
  await messages.nth(50).waitFor()
  expect((await messages.nth((await messages.count()) - 50).boundingBox())!.y).toBeCloseTo(y, -1)
})

it('a trainer writes to all clients with a tag but one', async () => {
  const page = await visitAsTrainer()
  await page.getByRole('button', { name: 'Mensaje a varios' }).click()
  const dialog = page.getByRole('dialog', { name: 'Mensaje a varios clientes' })
  await dialog.getByLabel('Mensaje', { exact: true }).fill('Mañana cerramos')
  await dialog.getByLabel('Los clientes con ciertas etiquetas').check()
  await dialog.getByRole('button', { name: 'Enviar mensaje' }).click()
  await dialog.getByText('Así no lo recibe nadie').waitFor()
  await dialog.getByLabel('Etiquetas', { exact: true }).click()
  await page.getByRole('option').first().click()
  await page.keyboard.press('Escape')
  await dialog.getByRole('button', { name: 'Revisar quién lo recibe' }).click()
  const [everybody] = (await dialog.getByText(/^Todos \(/).innerText()).match(/\d+/)!
  await dialog.getByRole('listitem').getByRole('checkbox').first().uncheck()
  const others = Number(everybody) - 1
  await dialog.getByText(`Clientes que lo recibirán: ${others}`).waitFor()
  await dialog.getByRole('button', { name: 'Enviar mensaje' }).click()
  // One of the clients has no access to the app yet.
  await page.getByText(`Clientes que lo han recibido: ${others - 1}`).waitFor()
  await page.getByText('Lo leerán cuando entren en la app: 1').waitFor()
  await page.locator('.selectChat', { hasText: 'Mañana cerramos' }).first().waitFor()
})
