import type { Locator, Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { answer } from './questions'
import { delayCalls } from './slowConnection'
import { startSystem } from './system'

const system = startSystem()

const openPayments = async (as: 'professional' | 'collaborator', phone = false) => {
  const page = await system.visit('/clientes/sampleClient01/informacion', { as, phone })
  await page.getByRole('tab', { name: 'Pagos' }).click()
  return page
}
const rowWith = (page: Page, text: string) => page.getByRole('row').filter({ hasText: text })
const numberIn = async (part: Locator) => /MC-\d+/.exec((await part.textContent())!)![0]
const choose = async (page: Page, row: string, command: string) => {
  await rowWith(page, row).getByRole('button', { name: 'Acciones' }).click()
  await page.getByRole('menuitem', { name: command }).click()
}

it('the owner refunds an invoice in parts, and a team member cannot refund it', async () => {
  const page = await openPayments('professional')
  await delayCalls(page, 'stripeInvoicesList')
  await page.reload()
  await page.getByRole('tab', { name: 'Pagos' }).click()
  const number = await numberIn(rowWith(page, '15,00 €'))
  const invoice = rowWith(page, number)
  await invoice.getByRole('button', { name: 'Reembolsar' }).click()
  const dialog = page.getByRole('dialog', { name: 'Reembolsar' })
  const refund = async (amount: string, on = dialog) => {
    await on.getByLabel('Importe').fill(amount)
    await on.getByRole('button', { name: 'Reembolsar' }).click()
  }
  await dialog.getByText(number).waitFor()
  await dialog.getByText(/@example\.com/).waitFor()
  await refund('34.01')
  await dialog.getByText('Has escrito 34,01. El máximo es 34.').waitFor()
  const otherWindow = await openPayments('professional')
  await rowWith(otherWindow, number).getByRole('button', { name: 'Reembolsar' }).click()
  await refund('1,50')
  await invoice.getByRole('button', { name: 'Reembolsar' }).click()
  await dialog.getByText('49,00 € -- 16,50 €').waitFor()
  await refund('1,50')
  await invoice.getByText('49,00 € -- 18,00 €').waitFor()

  const otherDialog = otherWindow.getByRole('dialog', { name: 'Reembolsar' })
  await refund('31', otherDialog)
  await otherWindow.getByText('Tu reembolso no se ha hecho').waitFor()
  await otherDialog.getByText('49,00 € -- 18,00 €').waitFor()
  await refund('31', otherDialog)
  const refunded = rowWith(otherWindow, number)
  await refunded.getByText('49,00 € -- 49,00 €').waitFor()
  expect(await refunded.getByRole('button').count()).toBe(0)
  expect(await refunded.getByRole('link').getAttribute('href')).toMatch(/\.pdf$/)

  const collaborators = await openPayments('collaborator')
  await rowWith(collaborators, number).getByRole('link').waitFor()
  expect(await collaborators.getByRole('button', { name: 'Reembolsar' }).count()).toBe(0)
})

it('a trainer sees why the invoices could not be loaded, and loads them again', async () => {
  await system.refuse('stripeInvoicesList', 'La plataforma de pagos no responde.')
  const page = await openPayments('professional', true)
  await page.getByText('La plataforma de pagos no responde.').waitFor()
  await page.getByRole('button', { name: 'Reintentar' }).click()
  const newest = page.getByText(/^MC-/).first()
  const number = await numberIn(newest)
  await page.getByRole('button', { name: 'Más antiguas' }).click()
  await page.getByText(number).waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: 'Más recientes' }).click()
  await page.getByText(number).waitFor()
})

it('a trainer changes the status of a receipt, mails it, exports it and deletes it', async () => {
  const page = await openPayments('professional')
  const product = 'Camiseta técnica'
  await page.getByPlaceholder('Buscar producto').fill(product)
  const receipt = rowWith(page, product)
  // A menu that is open when the result of the search arrives closes.
  await rowWith(page, 'Bono de 10 sesiones').first().waitFor({ state: 'hidden' })
  await receipt.getByText('Pagado').waitFor()
  await choose(page, product, 'Cambiar estado')
  await page.getByRole('button', { name: 'Cambiar el estado' }).click()
  await receipt.getByText('Pendiente').waitFor()

  await choose(page, product, 'Enviar por correo')
  await page.getByText('El recibo va de camino').waitFor()
  expect((await system.mails())[0]).toMatchObject({ to: 'client@example.com', subject: 'Recibo' })

  const opened = page.context().waitForEvent('page')
  await choose(page, product, 'Exportar')
  await (await opened).getByRole('cell', { name: product }).waitFor()

  await choose(page, product, 'Eliminar')
  await answer(page, 'Eliminar')
  await receipt.waitFor({ state: 'hidden' })
})
