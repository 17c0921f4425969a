import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { startSystem } from './system'

const system = startSystem()

/** The buttons, fields and titles that lie below the notices; larger cards can be pressed beside them. */
const covered = (page: Page) =>
  page.evaluate(() => {
    const notices = [...document.querySelectorAll('.toast')].map(notice => notice.getBoundingClientRect())
    if (!notices.length) return ['no notice']
    const isBelow = (element: Element) => {
      const { left, right, top, bottom, height } = element.getBoundingClientRect()
      const isSeen = document
        .elementsFromPoint((left + right) / 2, (top + bottom) / 2)
        .find(found => !found.closest('.toast'))
      return (
        height < 64 &&
        element.contains(isSeen ?? null) &&
        notices.some(
          notice => left < notice.right && right > notice.left && top < notice.bottom && bottom > notice.top,
        )
      )
    }
    return [...document.querySelectorAll('a, button, input, select, h1, h2, [role=dialog] h4')]
      .filter(element => !element.closest('.toast') && isBelow(element))
      .map(element => element.getAttribute('aria-label') ?? element.textContent.trim())
  })

/** Shows a notice, and goes to a page before they have passed. */
const notifyAt = async (page: Page, path: string) => {
  await page.goto(system.address('/design-system'))
  await page.getByText('Components').click()
  await page.getByLabel('Piece').selectOption('Kit')
  await page.getByRole('button', { name: 'Refusal', exact: true }).click()
  await page.evaluate(to => {
    history.pushState({}, '', to)
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
  }, path)
  await page.locator('.page-frame').waitFor()
}

const SCREENS: [what: string, path: string, opener?: RegExp][] = [
  ['the start', '/inicio-profesional'],
  ['a list with a round "+"', '/biblioteca/entrenamientos'],
  ['a short dialog', '/biblioteca/entrenamientos', /^Nuevo entrenamiento/],
  ['a long dialog', '/biblioteca/alimentos', /^Nuevo alimento/],
  ['an editor over the page', '/biblioteca/nutricion', /^Nuevo plan/],
  ['an editor with its own bar', '/biblioteca/programas/new'],
  ['a menu of actions', '/pagos/productos', /^Acciones/],
  ['a form', '/perfil-profesional'],
  ['the agenda', '/agenda'],
]

describe.each([
  ['at a desk', false],
  ['on a phone', true],
])('a notice covers no button, field or title %s', (_, phone) => {
  it('whatever is open', async () => {
    const page = await system.visit('/inicio-profesional', { as: 'professional', phone })
    for (const [what, path, opener] of SCREENS) {
      await notifyAt(page, path)
      if (opener) await page.getByRole('button', { name: opener }).filter({ visible: true }).first().click()
      await expect.poll(() => covered(page), { message: what, timeout: 3000 }).toEqual([])
    }
  })
})

it('stays in its corner where only the count of a list lies', async () => {
  const page = await system.visit('/inicio-profesional', { as: 'professional' })
  await notifyAt(page, '/biblioteca/nutricion')
  await page.locator('.grid-pages').waitFor({ state: 'attached' })
  const fromBelow = async () => {
    const { y, height } = (await page.locator('.toasts').boundingBox())!
    return page.viewportSize()!.height - y - height
  }
  await expect.poll(fromBelow).toBeLessThan(40)
})
