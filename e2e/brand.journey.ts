import { expect, it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { startSystem } from './system'

const system = startSystem()

const brandOf = (page: Awaited<ReturnType<typeof system.visit>>) =>
  page.evaluate(() => ({
    color: getComputedStyle(document.documentElement).getPropertyValue('--brand').trim(),
    icon: document.querySelector<HTMLLinkElement>('link[rel~="icon"]')!.href.replace(/.*\//, ''),
    title: document.title.replace(/.* - (?=Moreno)/, ''),
  }))
const DEMO_BRAND = {
  color: '#0f766e',
  icon: 'favicon_demo.png',
  title: 'Moreno Coaching - Plataforma de entrenamiento personal',
}

it('a visitor, a client and a team member see the brand of the business', async () => {
  const visitor = await system.visit('/demo/landing')
  await visitor.locator('.brand img').waitFor()
  expect(await brandOf(visitor)).toEqual(DEMO_BRAND)
  for (const as of ['client', 'collaborator'] as const) {
    const page = await system.visit('/', { as })
    await page.waitForFunction(title => document.title.endsWith(title), DEMO_BRAND.title)
    expect((await brandOf(page)).color).toBe(DEMO_BRAND.color)
  }
})

it('a trainer changes the colors of the brand, and all open pages follow and stay readable', async () => {
  const pages = []
  for (const as of ['client', 'collaborator', 'professional'] as const) {
    const page = await system.visit('/', { as })
    await page.waitForFunction(title => document.title.endsWith(title), DEMO_BRAND.title)
    pages.push(page)
  }
  const professional = db.Professionals.findOne({ 'personalData.subdomain': 'demo' })!
  transaction(() =>
    db.Professionals.change(professional._id, ({ personalData }) => {
      Object.assign(personalData!, {
        colorBackground: '#ffe600',
        colorText: '#ffffff',
        headerDegraded: true,
      })
    }),
  )
  for (const page of pages) {
    const variable = (name: string) =>
      page.evaluate(property => document.documentElement.style.getPropertyValue(property), name)
    await expect.poll(() => variable('--brand')).toBe('#ffe600')
    expect(await variable('--on-brand')).not.toBe('#ffffff')
    const header = page.locator('.top-bar')
    expect(await header.evaluate(bar => getComputedStyle(bar).backgroundImage)).toContain('rgb(255, 230, 0)')
  }
})
