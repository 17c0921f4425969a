import { expect, it } from 'vitest'
import { COLLABORATORS, PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const { visit } = startSystem()

const submitAgain = (_id: string, description: string) =>
  transaction(() =>
    db.ItemsToValidate.change(_id, item => Object.assign(item, { description, handedInAt: new Date() })),
  )

it('the owner approves an item that its author has changed meanwhile, and sees the changes first', async () => {
  const program = transaction(() => {
    const { _id: _, ...stored } = db.Programs.findOne({ owner: PROFESSIONAL })!
    const waiting = { type: 'programs', validated: false, handedInAt: new Date(), replaces: false } as const
    const name = 'Doce semanas de fuerza'
    return db.ItemsToValidate.insert({ ...stored, ...waiting, name, owner: COLLABORATORS[0]! })
  })
  const page = await visit('/biblioteca/validar', { as: 'professional' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  const approve = async () => {
    await press('Aprobar')
    await answer(page, 'Aprobar')
  }
  const description = page.getByLabel('Descripción')
  const kinds = [
    ['sampleWaitingVideo', 'Pliometría para empezar', 'El vídeo ya está en la biblioteca.'],
    ['sampleWaitingWorkout', 'Pierna para corredores', 'El entrenamiento ya está en la biblioteca.'],
    [program, 'Doce semanas de fuerza', 'El programa ya está en la biblioteca.'],
  ] as const
  for (const [_id, name, approved] of kinds) {
    await page.getByText(name).first().click()
    // The description of a program is in a collapsed section, so it is not visible.
    await description.waitFor({ state: 'attached' })
    submitAgain(_id, 'Cambiado mientras se leía.')
    await approve()
    await page.getByText('Su autor lo ha cambiado mientras tanto.').last().waitFor()
    await expect.poll(() => description.inputValue()).toBe('Cambiado mientras se leía.')
    expect(db.ItemsToValidate.findOne(_id)).toBeDefined()
    await approve()
    await page.getByText(approved).waitFor()
    expect(db.ItemsToValidate.findOne(_id)).toBeUndefined()
    await page.goto(page.url().replace(/\/biblioteca.*/, '/biblioteca/validar'))
  }
})

it('the owner approves a changed item from the list, and the new version opens first', async () => {
  const page = await visit('/biblioteca/validar', { as: 'professional' })
  const row = page.getByRole('row', { name: /Calentamiento en la piscina/ })
  await row.getByText('Calentamiento en la piscina').click()
  await page.getByLabel('Descripción').waitFor()
  await page.keyboard.press('Escape')
  await page.getByLabel('Descripción').waitFor({ state: 'hidden' })
  submitAgain('sampleWaitingDocument', 'Con agua fría.')
  await row.getByRole('button', { name: 'Aprobar' }).click()
  await answer(page, 'Aprobar')
  await expect.poll(() => page.getByLabel('Descripción').inputValue()).toBe('Con agua fría.')

  // The owner corrects the description and approves the item. The server must not mistake this correction for a newer
  // version by the author.
  await page.getByLabel('Descripción').fill('Con agua templada.')
  await page.getByRole('dialog').getByRole('button', { name: 'Aprobar' }).click()
  await answer(page, 'Aprobar')
  await expect
    .poll(() => db.FilesForClients.findOne('sampleWaitingDocument')?.description)
    .toBe('Con agua templada.')
})
