import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { startSystem } from './system'

const system = startSystem()

/**
 * Returns the texts of elements that extend beyond the right edge of a part of the page, and the words in that part
 * that are broken across lines.
 */
const findLayoutFaults = (page: Page, inside: string) =>
  page.evaluate(selector => {
    const place = document.querySelector(selector)!
    const { right } = place.getBoundingClientRect()
    const outside = [...place.querySelectorAll('button, td, dd, .name')].filter(
      element => element.getBoundingClientRect().right > right + 1,
    )
    const words = document.createTreeWalker(place, NodeFilter.SHOW_TEXT)
    const broken: string[] = []
    while (words.nextNode()) {
      for (const { 0: word, index } of words.currentNode.textContent!.matchAll(/\p{L}{3,}/gu)) {
        const range = document.createRange()
        range.setStart(words.currentNode, index)
        range.setEnd(words.currentNode, index + word.length)
        if (new Set([...range.getClientRects()].map(({ top }) => top)).size > 1) broken.push(word)
      }
    }
    return [...outside.map(element => element.textContent), ...broken]
  }, inside)

it.each([
  [768, 1024],
  [1024, 768],
  [1180, 820],
])('a trainer sees whole names and all actions on a tablet, %d × %d', async (width, height) => {
  const page = await system.visit('/biblioteca/nutricion', { as: 'professional' })
  await page.setViewportSize({ width, height })
  for (const path of ['/biblioteca/alimentos', '/pagos/planes', '/pagos/facturas', '/biblioteca/nutricion']) {
    await page.goto(system.address(path))
    await page.locator('.data-grid :is(td, .card-content)').first().waitFor()
    expect(await findLayoutFaults(page, '.data-grid'), path).toEqual([])
  }
  const menu = page.getByRole('button', { name: /^Acciones: Mediterránea/ })
  await menu.click()
  await page.getByRole('menuitem', { name: 'Editar' }).click()
  await page.locator('.foods .name').first().waitFor()
  expect(await findLayoutFaults(page, '.plan-editor')).toEqual([])
})

it('a trainer sees whole names and all actions on a phone with text twice as large', async () => {
  const page = await system.visit('/clientes', { as: 'professional', phone: true })
  const open = async (path: string, place: string) => {
    await page.goto(system.address(path))
    await page.addStyleTag({ content: 'html { font-size: 200% }' })
    await page.locator(place).locator('td, .card-content').first().waitFor()
    expect(await findLayoutFaults(page, place), path).toEqual([])
  }
  await open('/clientes', '.client-table')
  await open('/pagos/planes', '.data-grid')
  await open('/biblioteca/nutricion', '.data-grid')
  await page.getByRole('button', { name: /^Acciones: Mediterránea/ }).click()
  await page.getByRole('menuitem', { name: 'Editar' }).click()
  await page.locator('.foods .name').first().waitFor()
  expect(await findLayoutFaults(page, '.plan-editor')).toEqual([])
  const option = page.getByRole('button', { name: 'Opción 2' }).first()
  await option.click()
  expect(await option.getAttribute('aria-pressed')).toBe('true')
})
