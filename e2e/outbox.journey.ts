import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { CLIENT } from '../server/demo/core'
import { db } from '../server/store/store'
import { startSystem } from './system'

const system = startSystem()

const threadOf = (page: Page) => {
  const composer = page.getByRole('textbox', { name: 'Escribe aquí…' })
  const write = async (text: string) => {
    await composer.fill(text)
    await composer.press('Enter')
  }
  return { thread: page.getByRole('log', { name: 'Laura Moreno' }), composer, write }
}
const sentBy = (from: string) =>
  db.Messages.find({ 'from._id': from }, { sort: { createdAt: -1 }, limit: 4 }).map(({ content }) => content)

it('sends what was written without a line in its order and once, after the page was closed, from anywhere', async () => {
  const page = await system.visit('/chat', { as: 'client', phone: true })
  await page.locator('.selectChat', { hasText: 'Laura Moreno' }).click()
  const { thread, composer, write } = threadOf(page)
  await page.context().setOffline(true)
  for (const text of ['uno', 'dos', 'mejor no', 'tres']) await write(text)
  await composer.fill('Y otra')
  const unwanted = thread.locator('.outgoing-message', { hasText: 'mejor no' })
  await unwanted.getByRole('button', { name: 'No enviar' }).click()
  expect(sentBy(CLIENT)).not.toContain('uno')
  await page.goto('about:blank').catch(() => {})
  await page.context().setOffline(false)
  await page.goto(system.address('/inicio'))
  await expect.poll(() => sentBy(CLIENT)).toEqual(['tres', 'dos', 'uno', expect.anything()])
  await page.goto(system.address('/chat'))
  await thread.getByText('tres').waitFor()
  expect(await composer.inputValue()).toBe('Y otra\nmejor no')
})
