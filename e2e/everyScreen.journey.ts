import { expect, it } from 'vitest'
import { ROUTES, type Audience } from '../src/both/routes'
import { startSystem } from './system'

const { visit, address } = startSystem()

const AUDIENCES: Record<'client' | 'professional', readonly Audience[]> = {
  client: ['client', 'signedIn'],
  professional: ['team', 'owner', 'signedIn'],
}

it.each(['client', 'professional'] as const)('a %s opens every screen, and none logs an error', async as => {
  const page = await visit('/', { as, phone: as === 'client' })
  const errors: string[] = []
  page.on('console', message => {
    if (message.type() === 'error' && /\b\w+Error\b/.test(message.text()))
      errors.push(`${page.url()}: ${message.text()}`)
  })
  for (const [path, audience] of Object.values(ROUTES)) {
    if (path.includes(':') || !AUDIENCES[as].includes(audience)) continue
    await page.goto(address(path))
    await page.locator('main').first().waitFor()
    await page.waitForLoadState('networkidle')
  }
  expect(errors).toEqual([])
})
