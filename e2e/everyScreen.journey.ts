import { expect, it } from 'vitest'
import { ROUTES, type Audience } from '../src/both/routes'
import { startSystem } from './system'

const { visit, address } = startSystem()

const MEANT_FOR: Record<'client' | 'professional', readonly Audience[]> = {
  client: ['client', 'signedIn'],
  professional: ['team', 'owner', 'signedIn'],
}

/** Most of the time each screen waits for what may still come. */
const SIDE_BY_SIDE = 4

it.each(['client', 'professional'] as const)('no screen of a %s fails as it opens', async as => {
  const faults: string[] = []
  const paths = Object.values(ROUTES)
    .filter(([path, audience]) => !path.includes(':') && MEANT_FOR[as].includes(audience))
    .map(([path]) => path)
  const openAll = async () => {
    const page = await visit('/', { as, phone: as === 'client' })
    page.on('console', message => {
      if (message.type() === 'error' && /\b\w+Error\b/.test(message.text()))
        faults.push(`${page.url()}: ${message.text()}`)
    })
    for (let path = paths.pop(); path; path = paths.pop()) {
      await page.goto(address(path))
      await page.locator('main').first().waitFor()
      await page.waitForLoadState('networkidle')
    }
  }
  await Promise.all(Array.from({ length: SIDE_BY_SIDE }, openAll))
  expect(faults).toEqual([])
})
