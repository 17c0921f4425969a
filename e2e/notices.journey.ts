import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { showComponents } from './components'
import { startSystem } from './system'

const system = startSystem()

/**
 * Returns the names of the buttons, fields and titles that a notice covers. Only checks elements with a fixed position,
 * because users can scroll other elements away from the notice.
 */
const findCoveredElements = (page: Page) =>
  page.evaluate(() => {
    const notices = [...document.querySelectorAll('.toast')].map(notice => notice.getBoundingClientRect())
    if (!notices.length) return ['no notice']
    const isCovered = (element: Element) => {
      const { left, right, top, height, ...box } = element.getBoundingClientRect().toJSON() as DOMRect
      // Only checks the part that the dialog shows. The user can scroll to the rest of the element.
      const end = element.closest('.modal-body')?.getBoundingClientRect().bottom ?? Infinity
      const bottom = Math.min(box.bottom, end - 1)
      const elementBelowNotice = document
        .elementsFromPoint((left + right) / 2, (top + bottom) / 2)
        .find(found => !found.closest('.toast'))
      return (
        height < 64 &&
        element.contains(elementBelowNotice ?? null) &&
        notices.some(
          notice => left < notice.right && right > notice.left && top < notice.bottom && bottom > notice.top,
        )
      )
    }
    const isFixed = (element: Element | null): boolean =>
      !!element && (/fixed|sticky/.test(getComputedStyle(element).position) || isFixed(element.parentElement))
    return [...document.querySelectorAll('a, button, input, select, h1, h2, [role=dialog] h4')]
      .filter(element => !element.closest('.toast') && isFixed(element) && isCovered(element))
      .map(element => element.getAttribute('aria-label') ?? element.textContent.trim())
  })

/** Opens a page while an error notice is visible. Error notices stay open until the user closes them. */
const openWithNotice = async (page: Page, path: string) => {
  if (!(await page.locator('.toast').count())) {
    await page.goto(system.address('/design-system'))
    await showComponents(page, 'Messages')
    await page.getByRole('button', { name: 'Refusal', exact: true }).click()
  }
  await page.evaluate(to => {
    history.pushState({}, '', to)
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
  }, path)
  await page.locator('.page-frame').waitFor()
}

const SCREENS: [what: string, path: string, opener?: RegExp][] = [
  ['the home page', '/inicio-profesional'],
  ['a list with a round "+"', '/biblioteca/entrenamientos'],
  ['a short dialog', '/biblioteca/entrenamientos', /^Nuevo entrenamiento/],
  ['a long dialog', '/biblioteca/alimentos', /^Nuevo alimento/],
  ['an editor over the page', '/biblioteca/nutricion', /^Nuevo plan/],
  ['an editor with a bar of buttons', '/biblioteca/programas/new'],
  ['a menu of actions', '/pagos/productos', /^Acciones/],
  ['a form', '/perfil-profesional'],
  ['the agenda', '/agenda'],
]

describe.each([
  ['on a computer', false],
  ['on a phone', true],
])('a notice covers no button, field or title %s', (_, phone) => {
  it('on any page or dialog, and closing it moves no button', async () => {
    const page = await system.visit('/inicio-profesional', { as: 'professional', phone })
    const places = new Set<string>()
    for (const [what, path, opener] of SCREENS) {
      await openWithNotice(page, path)
      if (opener) await page.getByRole('button', { name: opener }).filter({ visible: true }).first().click()
      await expect.poll(() => findCoveredElements(page), { message: what, timeout: 3000 }).toEqual([])
      const { x, y, height } = (await page.locator('.toasts').boundingBox())!
      places.add(`${x} ${y + height}`)

      const save = page.locator('.bottom-bar button:visible').last()
      if (!opener || !(await save.count())) continue
      await save.click({ trial: true })
      const before = await save.boundingBox()
      await page.locator('.toast').getByRole('button', { name: 'Cerrar el aviso' }).click()
      await page.locator('.toast').waitFor({ state: 'detached' })
      expect(await save.boundingBox(), what).toEqual(before)
    }
    if (!phone) expect([...places]).toHaveLength(1)
  })
})

it.each([
  ['a list', 'professional', '/biblioteca/entrenamientos', '.floating-add'],
  ['the home page', 'client', '/inicio', '.floating-menu'],
] as const)('a notice is above the round button of %s with very large text', async (_, as, path, button) => {
  const page = await system.visit('/', { as, phone: true })
  await openWithNotice(page, path)
  await page.addStyleTag({ content: 'html { font-size: 200% }' })
  const edgesOf = async (selector: string) => {
    const { y, height } = (await page.locator(selector).boundingBox())!
    return { top: y, bottom: y + height }
  }
  const isAbove = async () => (await edgesOf('.toasts')).bottom <= (await edgesOf(button)).top
  await expect.poll(isAbove, { timeout: 3000 }).toBe(true)
})

it('a notice covers no button of an editor in a narrow window', async () => {
  const page = await system.visit('/', { as: 'professional' })
  await page.setViewportSize({ width: 1000, height: 800 })
  await openWithNotice(page, '/biblioteca/videos')
  await page
    .getByRole('button', { name: /^Calentamiento/ })
    .first()
    .click()
  await page.getByRole('button', { name: 'Eliminar' }).waitFor()
  await expect.poll(() => findCoveredElements(page), { timeout: 3000 }).toEqual([])
})

it.each([
  ['client', '/mas'],
  ['professional', '/biblioteca/alimentos'],
] as const)('a notice appears beside the page of a %s in a wide window, not over it', async (as, path) => {
  const page = await system.visit('/', { as })
  await openWithNotice(page, path)
  const card = page.locator('main .floating-card, main table').first()
  await card.waitFor()
  const notice = (await page.locator('.toasts').boundingBox())!
  expect(notice.x + notice.width).toBeLessThan((await card.boundingBox())!.x)
})

it.each([
  ['the chats', '/chat', ['.selectChat, #loadMoreConversations']],
  ['a group', '/clientes/grupos/sampleGroupAll', ['#mesgsSection li', '.composer']],
])('a notice does not cover the end of %s, whose list scrolls on its own', async (_, path, parts) => {
  for (const phone of [true, false]) {
    const page = await system.visit('/', { as: 'professional', phone })
    await openWithNotice(page, path)
    for (const part of parts) {
      const last = page.locator(part).filter({ visible: true }).last()
      const isFree = async () => {
        await last.evaluate(element => element.scrollIntoView({ block: 'center' }))
        const [notice, end] = [(await page.locator('.toasts').boundingBox())!, (await last.boundingBox())!]
        return end.y + end.height <= notice.y || end.y >= notice.y + notice.height
      }
      await expect.poll(isFree, { message: part, timeout: 3000 }).toBe(true)
    }
  }
})

it('a notice closes at the next click after some seconds, and an error stays open', async () => {
  const page = await system.visit('/inicio-profesional', { as: 'professional' })
  await page.goto(system.address('/design-system'))
  await showComponents(page, 'Messages')
  await page.getByRole('button', { name: 'Refusal', exact: true }).click()
  await page.getByRole('button', { name: 'Success toast' }).click()
  const notices = page.locator('.toast')
  await expect.poll(() => notices.count()).toBe(2)
  await page.getByRole('heading').first().click()
  expect(await notices.count()).toBe(2)
  await page.waitForTimeout(2000)
  await page.getByRole('heading').first().click()
  await expect.poll(() => notices.count()).toBe(1)
})
