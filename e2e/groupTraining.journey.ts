import { expect, it } from 'vitest'
import { datesIn } from '@/both/dateForms'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()
const GROUP = 'Reto de primavera'

const openFeed = async () => {
  const trainer = await system.visit('/clientes/grupos', { as: 'professional' })
  await trainer.locator('.groupCard', { hasText: GROUP }).click()
  return { trainer, feed: trainer.getByRole('log', { name: GROUP }) }
}

it('a trainer shares a workout with a group, a member records a result, and the trainer sees it', async () => {
  const { trainer, feed } = await openFeed()
  await trainer.getByRole('button', { name: 'Compartir de la biblioteca' }).click()
  await trainer.getByRole('menuitem', { name: 'Entrenamiento' }).click()
  const dialog = trainer.getByRole('dialog', { name: 'Compartir un entrenamiento' })
  await dialog.getByRole('button', { name: 'Publicar' }).click()
  await dialog.getByText('Elige un entrenamiento.').waitFor()
  await dialog.getByRole('combobox', { name: 'Entrenamiento' }).click()
  await trainer.getByRole('option').first().click()
  await dialog.getByLabel('Mensaje').fill('¡Para mañana!')
  await dialog.getByRole('button', { name: 'Publicar' }).click()
  await feed.getByText('¡Para mañana!').waitFor()

  const phone = await system.visit('/mis-grupos/sampleGroupAll', { as: 'client', phone: true })
  await phone.getByText('¡Para mañana!').waitFor()
  await phone.getByRole('button', { name: 'Registrar cardio' }).last().click()
  await phone.getByText('7', { exact: true }).click()
  await phone.getByLabel('Distancia (km)').fill('6')
  await phone.getByLabel(/Compartir el resultado/).selectOption('all')
  await phone.getByRole('button', { name: 'Guardar' }).click()
  await phone.getByRole('log', { name: GROUP }).waitFor()

  await feed.locator('.viewCardioGroupResults').last().click()
  const results = trainer.getByRole('dialog', { name: 'Correr' })
  await results.getByText('María García').waitFor()
  await results.getByText('6 km').first().waitFor()
})

it('a trainer shares a planned workout, and the dialog suggests the same until it is canceled', async () => {
  const { trainer, feed } = await openFeed()
  const dialog = trainer.getByRole('dialog', { name: 'Compartir un entrenamiento' })
  const isPlanned = dialog.getByLabel('Añadir al calendario de los miembros')
  const open = async () => {
    await trainer.getByRole('button', { name: 'Compartir de la biblioteca' }).click()
    await trainer.getByRole('menuitem', { name: 'Entrenamiento' }).click()
    await dialog.waitFor()
  }
  await open()
  await dialog.getByRole('combobox', { name: 'Entrenamiento' }).click()
  await trainer.getByRole('option').first().click()
  await isPlanned.check()
  await dialog.getByLabel('Día').fill(datesIn('es').shortDay(new Date()))
  await dialog.getByLabel('Mensaje').fill('Para hoy')
  await dialog.getByRole('button', { name: 'Publicar' }).click()
  await feed.getByText('Para hoy').waitFor()
  // Closes the dialog that asks whether to start the service of a client who has already paid.
  await answer(trainer, 'Volver')
  await open()
  expect(await isPlanned.isChecked()).toBe(true)
  await dialog.getByRole('button', { name: 'Cancelar' }).click()
  await open()
  expect(await isPlanned.isChecked()).toBe(false)
})

it('a trainer assigns a program to a group, which posts its first day at once, and cancels the program', async () => {
  const { trainer, feed } = await openFeed()
  const posts = feed.locator('article')
  const before = await posts.count()
  await trainer.getByRole('button', { name: 'Compartir de la biblioteca' }).click()
  await trainer.getByRole('menuitem', { name: 'Programa' }).click()
  const dialog = trainer.getByRole('dialog', { name: 'Asignar un programa' })
  const assign = dialog.getByRole('button', { name: 'Asignar' })
  await assign.click()
  await dialog.getByText('Elige un programa.').waitFor()
  await dialog.getByRole('combobox', { name: 'Programa' }).click()
  await trainer.getByRole('option', { name: 'Fuerza desde cero' }).click()
  await dialog.getByLabel('Primer día').fill(datesIn('es').shortDay(new Date()))
  await dialog.getByLabel('Primer día').press('Tab')
  await dialog.getByLabel('Añadir al calendario de los miembros').check()
  await assign.click()
  await trainer.getByRole('alertdialog').getByRole('button', { name: 'Asignar' }).click()
  await trainer.getByText('Programa asignado').waitFor()
  await expect.poll(() => posts.count()).toBeGreaterThan(before)

  await trainer.getByRole('button', { name: 'Gestionar los programas' }).click()
  const programs = trainer.getByRole('dialog', { name: 'Programas del grupo' })
  const cancel = programs.getByRole('button', { name: 'Cancelar el programa' })
  await expect.poll(() => cancel.count()).toBe(2)
  await cancel.last().click()
  const question = trainer.getByRole('alertdialog', { name: '¿Cancelar el programa «Fuerza desde cero»?' })
  await question.getByText(`primer día: ${datesIn('es').shortDay(new Date())}`).waitFor()
  await question.getByRole('button', { name: 'Cancelar el programa' }).click()
  await trainer.getByText('Programa cancelado').waitFor()
  await expect.poll(() => cancel.count()).toBe(1)
})
