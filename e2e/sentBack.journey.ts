import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { COLLABORATORS, PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, address } = startSystem()

const rowOf = (page: Page, name: string) => page.getByRole('row', { name })
const remove = async (page: Page, name: string) => {
  await rowOf(page, name).getByRole('button', { name: 'Acciones' }).click()
  await page.getByRole('menuitem', { name: 'Eliminar' }).click()
}
const submitAgain = (_id: string) =>
  transaction(() => db.ItemsToValidate.change(_id, item => void (item.handedInAt = new Date())))

it(
  'a team member edits items that the owner sends back meanwhile, and saving submits them again',
  { timeout: 120_000 },
  async () => {
    transaction(() => {
      const { _id: _, ...stored } = db.Programs.findOne({ owner: PROFESSIONAL })!
      const waiting = { type: 'programs', validated: false, handedInAt: new Date(), replaces: false } as const
      db.ItemsToValidate.insert({ ...stored, ...waiting, name: 'Doce semanas', owner: COLLABORATORS[0]! })
    })
    const author = await visit('/biblioteca/validar', { as: 'collaborator' })
    const owner = await visit('/biblioteca/validar', { as: 'professional' })
    // Each of these items has a different type, and each type has its own form.
    for (const name of [
      'Sentadilla frontal',
      'Pierna para corredores',
      'Vegetariana, primera semana',
      'Doce semanas',
    ]) {
      await rowOf(author, name).getByText(name).click()
      // The first field is the name of the item. In a nutrition plan, the meals have names as well.
      const field = author
        .getByRole('textbox', { name: /^Nombre/ })
        .filter({ visible: true })
        .first()
      await expect.poll(() => field.inputValue()).toBe(name)
      await field.fill(`${name} 2`)
      await remove(owner, name)
      await answer(owner, 'Eliminar')
      await rowOf(owner, name).waitFor({ state: 'detached' })
      await author.getByRole('button', { name: 'Guardar', exact: true }).last().click()
      await rowOf(owner, `${name} 2`).waitFor()
      await rowOf(author, `${name} 2`).waitFor()
    }
  },
)

it('a team member is offered the draft of an item that the owner has sent back meanwhile', async () => {
  const author = await visit('/biblioteca/validar', { as: 'collaborator' })
  const [{ _id, name } = { _id: '', name: '' }] = db.ItemsToValidate.find({ type: 'workouts' })
  await rowOf(author, String(name)).getByText(String(name)).click()
  await author.getByLabel('Descripción').fill('Con saltos')
  // Drafts are saved after a pause in typing.
  await author.waitForTimeout(600)
  const owner = await visit('/biblioteca/validar', { as: 'professional' })
  await remove(owner, String(name))
  await answer(owner, 'Eliminar')
  await rowOf(author, String(name)).waitFor({ state: 'detached' })
  author.on('dialog', dialog => void dialog.accept())
  await author.goto(address('/biblioteca/entrenamientos'))
  await answer(author, 'Continuar')
  await author.getByRole('button', { name: 'Guardar', exact: true }).click()
  await expect
    .poll(() => db.ItemsToValidate.findOne(_id) as object | undefined)
    .toMatchObject({ name, description: 'Con saltos' })
})

it('the owner deletes an item, and is asked again if its author has submitted a newer version meanwhile', async () => {
  const owner = await visit('/biblioteca/validar', { as: 'professional' })
  await remove(owner, 'Tortilla de espinacas')
  await owner.getByRole('alertdialog').waitFor()
  submitAgain('sampleWaitingRecipe')
  await answer(owner, 'Eliminar')
  await owner.getByText('Su autor lo ha cambiado mientras tanto.').waitFor()
  // The dialog now shows the newest version, and the owner can delete this version, too.
  const dialog = owner.getByRole('dialog', { name: 'Tortilla de espinacas' })
  await dialog.getByRole('button', { name: 'Eliminar' }).click()
  await owner.getByRole('alertdialog').waitFor()
  submitAgain('sampleWaitingRecipe')
  await answer(owner, 'Eliminar')
  await owner.getByText('Su autor lo ha cambiado mientras tanto.').waitFor()
  await owner.getByRole('alertdialog').waitFor({ state: 'detached' })
  expect(db.ItemsToValidate.findOne('sampleWaitingRecipe')).toBeDefined()
  await dialog.getByRole('button', { name: 'Eliminar' }).click()
  await answer(owner, 'Eliminar')
  await rowOf(owner, 'Tortilla de espinacas').waitFor({ state: 'detached' })

  await owner.goto(address('/biblioteca/ejercicios'))
  await owner
    .getByPlaceholder(/Buscar/)
    .first()
    .fill('Sentadilla frontal')
  await owner.getByText('Sentadilla frontal').first().click()
  await owner.getByRole('dialog').getByRole('button', { name: 'Eliminar' }).click()
  const question = owner.getByRole('alertdialog')
  await question.getByText('Diego Navarro ha enviado una versión nueva').waitFor()
  submitAgain('sampleExercise1')
  await answer(owner, 'Eliminar')
  await question.getByText('Mientras tanto, Diego Navarro ha enviado otra versión').waitFor()
  expect(db.Exercises.findOne('sampleExercise1')!.removed).toBe(false)
  await answer(owner, 'Eliminar')
  await expect.poll(() => db.Exercises.findOne('sampleExercise1')!.removed).toBe(true)
})
